import { randomUUID } from "node:crypto";
import { messageOf } from "../../../shared/messageOf.ts";
import { newDoubaoTask } from "../../../shared/newDoubaoTask.ts";
import { lastMadeFirst } from "../../../shared/newestFirst.ts";
import { applyPatch } from "../../../shared/patch.ts";
import { list } from "../../../shared/shape.ts";
import {
  type DoubaoGenerateRequest,
  type DoubaoTaskPatch,
  type DoubaoVideoTask,
  doubaoVideoTask,
} from "../../../shared/types/doubao.ts";
import { asText } from "../../base/asText.ts";
import { runState } from "../../base/runState.ts";
import { createStore, type IfNotStored } from "../../base/store.ts";
import { accountInTurn, countGeneration } from "./accounts.ts";
import { generateOnBridge } from "./bridge.ts";
import { readCookie } from "./cookies.ts";
import { getDoubaoConfig } from "./doubaoFile.ts";
import { isVideoData, keepVideo, videoFileAt } from "./videoFiles.ts";

/** The latest made first. */
const store = createStore({
  name: "doubao-tasks.json",
  title: "视频任务",
  shape: list(doubaoVideoTask),
  open: (stored): DoubaoVideoTask[] => stored ?? [],
  close: (tasks) => tasks,
});

const state = runState(() => ({ videosMoved: null as Promise<void> | null }));

function newTask(): DoubaoVideoTask {
  return newDoubaoTask(`dvt-${randomUUID().slice(0, 8)}`, getDoubaoConfig());
}

export async function listDoubaoTasks(): Promise<DoubaoVideoTask[]> {
  const memory = state();
  memory.videosMoved ??= moveVideosOut();
  await memory.videosMoved;
  return doubaoTasks();
}

/** As they are now. */
export function doubaoTasks(): DoubaoVideoTask[] {
  return store.get().map(withPlace).toSorted(lastMadeFirst);
}

/** The stored path may be one of before the data folder moved. */
function withPlace(task: DoubaoVideoTask): DoubaoVideoTask {
  return task.localPath ? { ...task, localPath: videoFileAt(task.localPath) } : task;
}

/** Files of earlier versions hold the videos themselves. */
async function moveVideosOut(): Promise<void> {
  const paths = new Map<string, string>();
  for (const { id, videoUrl = "" } of store.get()) {
    const { localPath } = await placeOf(id, videoUrl);
    if (localPath) paths.set(id, localPath);
  }
  if (paths.size === 0) return;
  store.change("ignore", (tasks) =>
    tasks.map((task) => {
      const localPath = isVideoData(task.videoUrl ?? "") && paths.get(task.id);
      return localPath ? { ...task, videoUrl: undefined, localPath } : task;
    }),
  );
}

/** A video that can't be written to a file stays where it is: it is paid for. */
async function placeOf(
  taskId: string,
  videoUrl: string,
): Promise<Pick<DoubaoVideoTask, "videoUrl" | "localPath">> {
  if (!isVideoData(videoUrl)) return { videoUrl };
  try {
    return { videoUrl: undefined, localPath: await keepVideo(taskId, videoUrl) };
  } catch (error) {
    console.error("[doubao] 视频没有存成文件", error);
    return { videoUrl };
  }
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
  return withPlace(changeTask("fail", task, patch));
}

export function removeDoubaoTask(id: string): DoubaoVideoTask[] {
  store.change("fail", (tasks) => tasks.filter((task) => task.id !== id));
  return doubaoTasks();
}

/** Records a video task; with a bridge it is carried out at once, and its failure stays with it. */
export async function generateDoubaoVideo(
  request?: DoubaoGenerateRequest,
): Promise<DoubaoVideoTask> {
  const prompt = asText(request?.prompt).trim();
  if (!prompt) throw new Error("提示词不能为空");
  const isAwaited = (task: DoubaoVideoTask) => task.status === "pending" && task.prompt === prompt;
  const awaited = request?.byHand && store.get().find(isAwaited);
  // However often its prompt is copied.
  if (awaited) return awaited;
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
  if (request?.byHand || mode === "web-handoff" || !bridgeBaseUrl) return task;

  const account = accountInTurn(store.get().length);
  const running = changeTask("tell", task, { status: "running", accountId: account?.id });
  try {
    const cookie = account ? readCookie(account) : "";
    const videoUrl = await generateOnBridge(bridgeBaseUrl, running, cookie);
    if (account) countGeneration(account.id);
    const place = videoUrl && (await placeOf(running.id, videoUrl));
    return settleTask(running, place ? { status: "done", ...place } : {});
  } catch (error) {
    return settleTask(running, { status: "error", error: messageOf(error) });
  }
}

/**
 * The creator may have told meanwhile where the video is: that stands. A video whose task they removed comes
 * back into the list: it is paid for.
 */
function settleTask(running: DoubaoVideoTask, patch: DoubaoTaskPatch): DoubaoVideoTask {
  const current = store.get().find(({ id }) => id === running.id);
  if (current?.status === "done") return current;
  if (!current && patch.status === "done") store.change("tell", (tasks) => [running, ...tasks]);
  return changeTask("tell", running, patch);
}
