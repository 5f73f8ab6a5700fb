/*
 * Keeps the state of the detail drawer: open fetches the full record of an item, install runs the
 * install for the item shown and reports it by toast and in the drawer. A counter marks the newest
 * open or close, so that late answers are dropped. Results carry their item's id, because an
 * install may outlive the drawer's view of that item.
 */
import { useRef, useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type {
  OfficialMarketItem,
  OfficialMcpInstallResult,
} from "../../../../../shared/types/official.ts";
import { api } from "../../../api/bridge.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import type { ToastKind } from "../../../widgets/ToastList.tsx";

/** The core says so of a skill whose package the site doesn't hold yet: nothing went wrong. */
const NO_PACKAGE_RE = /暂未提供可下载的技能包/;

export interface InstallResult {
  kind: "success" | "warning" | "error";
  message: string;
}

const TOASTS: Record<InstallResult["kind"], ToastKind> = {
  success: "success",
  warning: "info",
  error: "error",
};

/** The item in the drawer and its install. One install runs at a time, also with the drawer closed. */
export function useOfficialDetail() {
  const toast = useToast();
  const [detail, setDetail] = useState<OfficialMarketItem | null>(null);
  const [loading, setLoading] = useState(false);
  const [installing, setInstalling] = useState(false);
  const [result, setResult] = useState<(InstallResult & { id: string }) | null>(null);
  const newest = useRef(0);

  async function open(item: OfficialMarketItem) {
    newest.current += 1;
    const request = newest.current;
    setLoading(true);
    setDetail(null);
    setResult(null);
    // A failed request becomes null, and the drawer then shows the item from the list instead of
    // the full record.
    const record = await api.official.marketDetail(item.id).catch(() => null);
    // Another open or close came in between. The loading flag is left alone too, as it now belongs
    // to that later call.
    if (request !== newest.current) return;
    setDetail(record ?? item);
    setLoading(false);
  }

  function close() {
    // Makes a pending request stale; without this its answer would fill the drawer again after
    // closing.
    newest.current += 1;
    setDetail(null);
    setLoading(false);
    setResult(null);
  }

  async function install() {
    if (!detail || installing) return;
    const { id } = detail;
    setInstalling(true);
    setResult(null);
    const { changed, ...outcome } = await installItem(detail);
    // Takes the changed item only if the same one is still on show; otherwise it would replace
    // what the user opened meanwhile.
    if (changed) setDetail((shown) => (shown?.id === id ? changed : shown));
    toast(outcome.message, TOASTS[outcome.kind]);
    setResult({ ...outcome, id });
    setInstalling(false);
  }

  return {
    ...{ detail, loading, installing, open, close, install },
    // The drawer may show another item by the time an install ends.
    result: result?.id === detail?.id ? result : null,
  };
}

/**
 * Turns a thrown error into a result of kind "error", so that install goes on to its toast and to
 * clearing the installing flag.
 */
async function installItem({
  id,
  type,
  mcpConfig,
}: OfficialMarketItem): Promise<InstallResult & Pick<OfficialMcpInstallResult, "changed">> {
  try {
    const { ok, message, changed }: OfficialMcpInstallResult = await (type === "mcp"
      ? api.official.installMcp(id, mcpConfig ?? null)
      : api.official.installSkill(id));
    if (ok) return { kind: "success", message };
    // A refusal that brings a changed item or says that no package exists yet is a warning, which
    // TOASTS shows as "info".
    return { kind: changed || NO_PACKAGE_RE.test(message) ? "warning" : "error", message, changed };
  } catch (error) {
    return { kind: "error", message: messageOf(error, "操作失败，请稍后重试") };
  }
}
