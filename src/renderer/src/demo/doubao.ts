import type { BridgeApi } from "../../../shared/contract.ts";
import { DOUBAO_WEB } from "../../../shared/doubaoWeb.ts";
import { applyPatch } from "../../../shared/patch.ts";
import type { DoubaoConfig, DoubaoVideoTask } from "../../../shared/types/doubao.ts";
import { openTab } from "./frame/openTab.ts";
import { now } from "./frame/time.ts";

const CONFIG: DoubaoConfig = {
  mode: "web-handoff",
  model: "Seedance 2.0 Fast",
  ratio: "16:9",
  durationSec: 10,
};

const none = async () => [];

function pendingTask(id: string): DoubaoVideoTask {
  const { model, ratio, durationSec } = CONFIG;
  const createdAt = now();
  return {
    id,
    prompt: "",
    model,
    ratio,
    durationSec,
    channel: "doubao-free",
    status: "pending",
    createdAt,
    updatedAt: createdAt,
  };
}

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
    const task = pendingTask(`dvt-${Date.now()}`);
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
      ...pendingTask(id),
      ...fields,
      ...(videoUrl && { videoUrl }),
      ...(localPath && { localPath }),
      ...(error && { error }),
    };
  },
  removeTask: none,
  openWeb: async () => openTab(DOUBAO_WEB),
};
