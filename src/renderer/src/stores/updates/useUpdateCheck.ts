import { useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { UpdateInfo } from "../../../../shared/types/catalog.ts";
import { api } from "../../api/bridge.ts";
import { useToast } from "../ui/ui.ts";

const FAILED = "检查升级失败";

/** The check that the creator asks for; its outcome is told in a toast. */
export function useUpdateCheck() {
  const toast = useToast();
  const [update, setUpdate] = useState<UpdateInfo | null>(null);
  const [checking, setChecking] = useState(false);

  async function check() {
    setChecking(true);
    try {
      const answer = await api.updates.check({ force: true });
      if (answer.error) throw new Error(`${FAILED}：${answer.error}`);
      setUpdate(answer);
      if (answer.available) toast(`发现新版本 v${answer.latestVersion}`, "info");
      else toast("当前已是最新版本", "success");
    } catch (error) {
      toast(messageOf(error, FAILED), "error");
    }
    setChecking(false);
  }

  return { update, checking, check };
}
