import { mayBeMade } from "../../../../shared/capcutFailure.ts";
import type { CapcutDraft, CapcutDraftStatus } from "../../../../shared/types/capcut.ts";
import type { Tone } from "../../widgets/tone.ts";

export interface CapcutStatusMeta {
  label: string;
  tone: Tone;
}

const STATUS_META: Record<CapcutDraftStatus, CapcutStatusMeta> = {
  draft: { label: "待导出", tone: "warning" },
  exported: { label: "已创建", tone: "success" },
  error: { label: "失败", tone: "danger" },
};

export function capcutStatusMeta(
  draft: Pick<CapcutDraft, "error"> & { status?: string },
): CapcutStatusMeta {
  const { status } = draft;
  if (mayBeMade(draft)) return { label: "待确认", tone: "warning" };
  return status !== undefined && Object.hasOwn(STATUS_META, status)
    ? STATUS_META[status as CapcutDraftStatus]
    : { label: "未知", tone: "neutral" };
}

/** Whether the service at this address is known to work: it made the newest draft that it was asked for. */
export function hasWorked(
  baseUrl: string,
  newestFirst: readonly Pick<CapcutDraft, "baseUrl" | "status">[],
): boolean {
  return newestFirst.find((draft) => draft.baseUrl === baseUrl)?.status === "exported";
}
