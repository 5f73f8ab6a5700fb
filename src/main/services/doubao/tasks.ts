import { randomUUID } from "node:crypto";
import { messageOf } from "../../../shared/messageOf.ts";
import { newDoubaoTask } from "../../../shared/newDoubaoTask.ts";
import { applyPatch } from "../../../shared/patch.ts";
import { list } from "../../../shared/shape.ts";
import {
  type DoubaoGenerateRequest,
  type DoubaoTaskPatch,
  type DoubaoVideoTask,
  doubaoVideoTask,
} from "../../../shared/types/doubao.ts";
import { asText } from "../../base/asText.ts";
import { lastMadeFirst } from "../../base/newestFirst.ts";
import { createStore, type IfNotStored } from "../../base/store.ts";
import { accountInTurn, countGeneration } from "./accounts.ts";
import { generateOnBridge } from "./bridge.ts";
import { readCookie } from "./cookies.ts";
import { getDoubaoConfig } from "./doubaoFile.ts";

/** The latest made first. */
const store = createStore({
  name: "doubao-tasks.json",
  title: "视频任务",
  shape: list(doubaoVideoTask),
  open: (stored): DoubaoVideoTask[] => (stored ?? []).map(leftRunning),
  close: (tasks) => tasks,
});

/** Nobody knows how one ended that was under way when the program did. */
function leftRunning(task: DoubaoVideoTask): DoubaoVideoTask {
  return task.status === "running" ? { ...task, status: "pending" } : task;
}

function newTask(): DoubaoVideoTask {
  return newDoubaoTask(`dvt-${randomUUID().slice(0, 8)}`, getDoubaoConfig());
}

export function listDoubaoTasks(): DoubaoVideoTask[] {
  return store.get().toSorted(lastMadeFirst);
}

/** Changes the task as it is now. One that was removed meanwhile isn't put back into the list. */
function changeTask(
  ifNotStored: IfNotStored,
  task: DoubaoVideoTask,
  patch: DoubaoTaskPatch,
): DoubaoVideoTask {
  const current = store.get().find(({ id }) => id === task.id) ?? task;
  const { videoUrl, localPath, error, ...fields } = applyPatch<DoubaoTaskPatch>(current, patch);
  const changed: DoubaoVideoTask = {
    ...current,
    ...fields,
    videoUrl: videoUrl ?? undefined,
    localPath: localPath ?? undefined,
    error: error ?? undefined,
    id: task.id,
    updatedAt: new Date().toISOString(),
  };
  store.change(ifNotStored, (tasks) =>
    tasks.map((other) => (other.id === task.id ? changed : other)),
  );
  return changed;
}

export function updateDoubaoTask(id: string, patch: DoubaoTaskPatch): DoubaoVideoTask {
  const task = store.get().find((candidate) => candidate.id === id);
  if (!task) throw new Error("任务不存在");
  return changeTask("fail", task, patch);
}

export function removeDoubaoTask(id: string): DoubaoVideoTask[] {
  store.change("fail", (tasks) => tasks.filter((task) => task.id !== id));
  return listDoubaoTasks();
}

/** Records a video task; with a bridge it is carried out at once, and its failure stays with it. */
export async function generateDoubaoVideo(
  request?: DoubaoGenerateRequest,
): Promise<DoubaoVideoTask> {
  const prompt = asText(request?.prompt).trim();
  if (!prompt) throw new Error("提示词不能为空");
  const { mode, bridgeBaseUrl } = getDoubaoConfig();
  const blank = newTask();
  const task: DoubaoVideoTask = {
    ...blank,
    prompt,
    model: request?.model || blank.model,
    ratio: request?.ratio || blank.ratio,
    durationSec: request?.durationSec ?? blank.durationSec,
    projectId: request?.projectId,
    nodeId: request?.nodeId,
  };
  store.change("fail", (tasks) => [task, ...tasks]);
  if (mode === "web-handoff" || !bridgeBaseUrl) return task;

  const account = accountInTurn(store.get().length);
  const running = changeTask("tell", task, { status: "running", accountId: account?.id });
  try {
    const cookie = account ? readCookie(account) : "";
    const videoUrl = await generateOnBridge(bridgeBaseUrl, running, cookie);
    if (account) countGeneration(account.id);
    return settleTask(running, videoUrl ? { status: "done", videoUrl } : {});
  } catch (error) {
    return settleTask(running, { status: "error", error: messageOf(error) });
  }
}

/** The creator may have told meanwhile where the video is: that stands. */
function settleTask(running: DoubaoVideoTask, patch: DoubaoTaskPatch): DoubaoVideoTask {
  const current = store.get().find(({ id }) => id === running.id) ?? running;
  return current.status === "running" ? changeTask("tell", current, patch) : current;
}
