import { type BridgeApi, messageName } from "../../../shared/contract.ts";
import { DOUBAO_WEB } from "../../../shared/doubaoWeb.ts";
import { DEFAULT_DOUBAO_CONFIG, newDoubaoTask } from "../../../shared/newDoubaoTask.ts";
import { applyPatch } from "../../../shared/patch.ts";
import type { DoubaoVideoTask } from "../../../shared/types/doubao.ts";
import { storedList } from "./frame/db.ts";
import { openTab } from "./frame/openTab.ts";
import { readJson, writeJson } from "./frame/storage.ts";
import { now } from "./frame/time.ts";
import { uid } from "./frame/uid.ts";

const none = async () => [];

const CONFIG_KEY = `tm.${messageName("doubao.config")}`;
const config = () => readJson(CONFIG_KEY, DEFAULT_DOUBAO_CONFIG);
const stored = storedList<DoubaoVideoTask>("doubao.tasks");

/** Null clears a field. */
const nextOf = (before: string | undefined, next: string | null | undefined) =>
  next === undefined ? before : (next ?? undefined);

export const doubao: BridgeApi["doubao"] = {
  status: async () => ({
    mode: config().mode,
    bridgeConfigured: false,
    accountsCount: 0,
    enabledAccounts: 0,
    quotaToday: 0,
    tasksToday: 0,
    webUrl: DOUBAO_WEB,
  }),
  config: async () => config(),
  async setConfig(patch) {
    const changed = applyPatch(config(), patch);
    writeJson(CONFIG_KEY, changed);
    return changed;
  },
  accounts: none,
  async addAccount() {
    throw new Error("浏览器预览模式不支持豆包账号");
  },
  updateAccount: none,
  removeAccount: none,
  testAccount: async () => ({ ok: false, message: "浏览器预览模式不支持豆包通道测试" }),
  tasks: async () => stored.read(),
  async generate(request) {
    const blank = newDoubaoTask(uid("dvt"), config());
    const task = applyPatch<DoubaoVideoTask>(blank, request);
    stored.change((tasks) => [task, ...tasks]);
    return task;
  },
  async updateTask(id, { videoUrl, localPath, error, ...fields }) {
    const change = (task: DoubaoVideoTask): DoubaoVideoTask => ({
      ...task,
      ...fields,
      videoUrl: nextOf(task.videoUrl, videoUrl),
      localPath: nextOf(task.localPath, localPath),
      error: nextOf(task.error, error),
      updatedAt: now(),
    });
    const tasks = stored.change((tasks) =>
      tasks.map((task) => (task.id === id ? change(task) : task)),
    );
    const changed = tasks.find((task) => task.id === id);
    if (!changed) throw new Error("任务不存在");
    return changed;
  },
  removeTask: async (id) => stored.change((tasks) => tasks.filter((task) => task.id !== id)),
  openWeb: async () => openTab(DOUBAO_WEB),
};
