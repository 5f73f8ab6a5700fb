import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import { useModels } from "../../../stores/models/models.ts";
import { useToast } from "../../../stores/ui/ui.ts";

export interface GatewaySync {
  syncing: boolean;
  /** Whether the gateway's models have come since the dialog opened. */
  syncedOnce: boolean;
  run: () => Promise<void>;
}

/** Asks the gateway for its models anew, whatever channel the dialog is about. */
export function useGatewaySync(): GatewaySync {
  const toast = useToast();
  const [syncing, setSyncing] = useState(false);
  const [syncedOnce, setSyncedOnce] = useState(false);
  return {
    syncing,
    syncedOnce,
    run: async () => {
      setSyncing(true);
      try {
        await useModels.getState().load(true);
        const { models = [], sources = [], error } = useModels.getState().catalog ?? {};
        const count = models.length;
        // A gateway that can't be reached gives what it told before.
        if (error) toast(error, "error");
        else if (count > 0) {
          setSyncedOnce(true);
          const shortfall = sources.includes("pricing") ? "" : "，网关没有给出价格";
          toast(`已同步 ${count} 个模型${shortfall}`, "success");
        } else toast("网关未返回模型目录", "error");
      } catch (error) {
        toast(messageOf(error, "同步模型失败"), "error");
      }
      setSyncing(false);
    },
  };
}
