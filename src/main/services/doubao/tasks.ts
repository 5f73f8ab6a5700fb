import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { messageOf } from "../../../shared/messageOf.ts";
import { newDoubaoTask } from "../../../shared/newDoubaoTask.ts";
import { applyPatch } from "../../../shared/patch.ts";
import type {
  DoubaoGenerateRequest,
  DoubaoTaskPatch,
  DoubaoVideoTask,
} from "../../../shared/types/doubao.ts";
import { recordsIn } from "../../base/asRecord.ts";
import { asText } from "../../base/asText.ts";
import { getDataDir } from "../../base/dataFolder.ts";
import { storeFile } from "../../base/files.ts";
import { lastMadeFirst } from "../../base/newestFirst.ts";
import { fillMissing } from "../../base/patch.ts";
import { runState } from "../../base/runState.ts";
import { accountInTurn, countGeneration } from "./accounts.ts";
import { generateOnBridge } from "./bridge.ts";
import { readCookie } from "./cookies.ts";
import { getDoubaoConfig } from "./doubaoFile.ts";

const state = runState(() => ({
  /** The latest made first. */
  tasks: null as DoubaoVideoTask[] | null,
  file: storeFile(
    () => join(getDataDir(), "doubao-tasks.json"),
    (value): value is unknown[] => Array.isArray(value),
    "[doubao] 任务写入失败",
  ),
}));

function load(): DoubaoVideoTask[] {
  const memory = state();
  // A file that was changed by hand may lack what pages count on.
  memory.tasks ??= recordsIn(memory.file.read()).map((task) =>
    fillMissing(task as unknown as DoubaoVideoTask, newTask()),
  );
  return memory.tasks;
}

/** A change that the creator makes counts once the disk has it. */
function saveOrFail(tasks: DoubaoVideoTask[]): void {
  state().file.writeOrFail(tasks);
  state().tasks = tasks;
}

/** What became of a video counts in any case. */
function save(tasks: DoubaoVideoTask[]): void {
  state().tasks = tasks;
  state().file.write(tasks);
}

function newTask(): DoubaoVideoTask {
  return newDoubaoTask(`dvt-${randomUUID().slice(0, 8)}`, getDoubaoConfig());
}

export function listDoubaoTasks(): DoubaoVideoTask[] {
  return load().toSorted(lastMadeFirst);
}

/** Changes the task as it is now. One that was removed meanwhile isn't put back into the list. */
function changeTask(task: DoubaoVideoTask, patch: DoubaoTaskPatch, store = save): DoubaoVideoTask {
  const current = load().find(({ id }) => id === task.id) ?? task;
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
  store(load().map((other) => (other === current ? changed : other)));
  return changed;
}

export function updateDoubaoTask(id: string, patch: DoubaoTaskPatch): DoubaoVideoTask {
  const task = load().find((candidate) => candidate.id === id);
  if (!task) throw new Error("任务不存在");
  return changeTask(task, patch, saveOrFail);
}

export function removeDoubaoTask(id: string): DoubaoVideoTask[] {
  saveOrFail(load().filter((task) => task.id !== id));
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
  saveOrFail([task, ...load()]);
  if (mode === "web-handoff" || !bridgeBaseUrl) return task;

  const account = accountInTurn(load().length);
  const running = changeTask(task, { status: "running", accountId: account?.id });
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
  const current = load().find(({ id }) => id === running.id) ?? running;
  return current.status === "running" ? changeTask(current, patch) : current;
}
