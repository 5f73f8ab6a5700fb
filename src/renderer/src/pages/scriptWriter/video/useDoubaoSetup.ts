import { useCallback, useEffect, useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type {
  DoubaoAccount,
  DoubaoConfig,
  DoubaoMode,
  DoubaoStatus,
} from "../../../../../shared/types/doubao.ts";
import { api } from "../../../api/bridge.ts";
import { useToast } from "../../../stores/ui/ui.ts";

interface DoubaoSetup {
  status: DoubaoStatus | null;
  config: DoubaoConfig | null;
  accounts: DoubaoAccount[];
}

/** How the channel is set up, read each time the panel opens. What can't be read stays unknown. */
export function useDoubaoSetup() {
  const [setup, setSetup] = useState<DoubaoSetup>({ status: null, config: null, accounts: [] });
  const toast = useToast();
  const take = useCallback(
    (part: Partial<DoubaoSetup>) => setSetup((now) => ({ ...now, ...part })),
    [],
  );

  useEffect(() => {
    const isUnknown = (error: unknown) => console.error("[doubao setup]", error);
    api.doubao.status().then((status) => take({ status }), isUnknown);
    api.doubao.config().then((config) => take({ config }), isUnknown);
    api.doubao.accounts().then((accounts) => take({ accounts }), isUnknown);
  }, [take]);

  return {
    ...setup,
    mode: setup.config?.mode ?? setup.status?.mode ?? "web-handoff",

    async switchMode(mode: DoubaoMode) {
      try {
        take({ config: await api.doubao.setConfig({ mode }) });
        toast(
          mode === "web-handoff"
            ? "已切换为网页接管：生成后需回填视频链接"
            : "已切换为本地桥接：需要本机桥接服务，否则自动回退网页接管",
        );
      } catch (error) {
        toast(messageOf(error, "模式切换失败"), "error");
      }
    },

    /** The next video begins with them. */
    async saveDefaults(defaults: Pick<DoubaoConfig, "model" | "ratio" | "durationSec">) {
      try {
        take({ config: await api.doubao.setConfig(defaults) });
      } catch (error) {
        // Nothing is lost: the choices stand on the screen.
        console.error("[doubao defaults]", error);
      }
    },

    async testAccount(id: string) {
      if (!id) return toast("先选择一个豆包账号");
      try {
        const { ok, message } = await api.doubao.testAccount(id);
        toast(message, ok ? "success" : "error");
        take({ accounts: await api.doubao.accounts() });
      } catch (error) {
        toast(messageOf(error, "账号测试失败"), "error");
      }
    },
  };
}
