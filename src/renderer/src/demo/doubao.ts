import type { BridgeApi } from "../../../shared/contract.ts";
import { DOUBAO_WEB } from "../../../shared/doubaoWeb.ts";
import { DEFAULT_DOUBAO_CONFIG as CONFIG, newDoubaoTask } from "../../../shared/newDoubaoTask.ts";
import { applyPatch } from "../../../shared/patch.ts";
import { openTab } from "./frame/openTab.ts";

const none = async () => [];

/** Tasks live as long as the page that holds them. */
export const doubao: BridgeApi["doubao"] = {
  status: async () => ({
    mode: CONFIG.mode,
    bridgeConfigured: false,
    accountsCount: 0,
    enabledAccounts: 0,
    quotaToday: 0,
    tasksToday: 0,
    webUrl: DOUBAO_WEB,
  }),
  config: async () => ({ ...CONFIG }),
  setConfig: async (patch) => applyPatch(CONFIG, patch),
  accounts: none,
  addAccount: none,
  updateAccount: none,
  removeAccount: none,
  testAccount: async () => ({ ok: false, message: "浏览器预览模式不支持豆包通道测试" }),
  tasks: none,
  async generate(request) {
    const task = newDoubaoTask(`dvt-${Date.now()}`, CONFIG);
    return {
      ...task,
      prompt: String(request?.prompt ?? ""),
      model: String(request?.model ?? task.model),
      ratio: String(request?.ratio ?? task.ratio),
      durationSec: Number(request?.durationSec ?? task.durationSec),
    };
  },
  async updateTask(id, { videoUrl, localPath, error, ...fields }) {
    return {
      ...newDoubaoTask(id, CONFIG),
      ...fields,
      ...(videoUrl && { videoUrl }),
      ...(localPath && { localPath }),
      ...(error && { error }),
    };
  },
  removeTask: none,
  openWeb: async () => openTab(DOUBAO_WEB),
};
