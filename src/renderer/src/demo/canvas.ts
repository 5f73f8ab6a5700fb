import type { BridgeApi } from "../../../shared/contract.ts";

const QUOTED_LENGTH = 40;

export const canvas: BridgeApi["canvas"] = {
  async chat(request) {
    const quoted = String(request?.message ?? "").slice(0, QUOTED_LENGTH);
    return {
      reply: `（演示模式）已理解指令：「${quoted}」。桌面端会调用模型并直接操作画布节点。`,
      ops: [],
    };
  },
  async stopChat() {},
};
