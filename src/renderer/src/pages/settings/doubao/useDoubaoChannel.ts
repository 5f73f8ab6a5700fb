import { useCallback, useEffect, useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type {
  DoubaoAccount,
  DoubaoConfig,
  DoubaoStatus,
} from "../../../../../shared/types/doubao.ts";
import { api } from "../../../api/bridge.ts";
import { useToast } from "../../../stores/ui/ui.ts";

interface DoubaoChannel {
  config: DoubaoConfig | null;
  status: DoubaoStatus | null;
  accounts: DoubaoAccount[];
}

/** The core's record of the channel, as last answered, and the ways to change it. */
export function useDoubaoChannel() {
  const toast = useToast();
  const [channel, setChannel] = useState<DoubaoChannel>({
    ...{ config: null, status: null, accounts: [] },
  });
  const [loading, setLoading] = useState(true);
  const [error, setError] = useState<string | null>(null);
  const take = useCallback(
    (part: Partial<DoubaoChannel>) => setChannel((now) => ({ ...now, ...part })),
    [],
  );

  const load = useCallback(async () => {
    setError(null);
    try {
      const [config, status, accounts] = await Promise.all([
        api.doubao.config(),
        api.doubao.status(),
        api.doubao.accounts(),
      ]);
      take({ config, status, accounts });
    } catch (failure) {
      setError(messageOf(failure, "读取豆包通道配置失败"));
    }
    setLoading(false);
  }, [take]);

  useEffect(() => void load(), [load]);

  const loadStatus = async () => take({ status: await api.doubao.status() });

  /** Does something to the accounts; its failure is told in a toast. */
  async function attempt(fallback: string, act: () => Promise<void>): Promise<boolean> {
    try {
      await act();
      return true;
    } catch (failure) {
      toast(messageOf(failure, fallback), "error");
      return false;
    }
  }

  return {
    ...channel,
    loading,
    error,
    load,
    loadStatus,
    take,
    attempt,

    /** The new configuration, or null when the core didn't take it; the screen then shows the old. */
    async patchConfig(patch: Partial<DoubaoConfig>, tip: string): Promise<DoubaoConfig | null> {
      if (channel.config) take({ config: { ...channel.config, ...patch } });
      let config: DoubaoConfig | null = null;
      const isSaved = await attempt("保存豆包配置失败", async () => {
        config = await api.doubao.setConfig(patch);
        take({ config });
        await loadStatus();
        toast(tip, "success");
      });
      if (isSaved) return config;
      await load();
      return null;
    },
  };
}
