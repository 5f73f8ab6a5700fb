import { create } from "zustand";
import type {
  DoubaoGenerateRequest,
  DoubaoTaskPatch,
  DoubaoVideoTask,
} from "../../../../shared/types/doubao.ts";
import { api } from "../../api/bridge.ts";
import { askUntilAnswered } from "../projects/leaving.ts";

interface VideoTasks {
  /** Those of all pages and works, newest first: what one page changes, the others show at once. */
  tasks: readonly DoubaoVideoTask[];
}

export const useVideoTasks = create<VideoTasks>(() => ({ tasks: [] }));

const { setState } = useVideoTasks;

/** After a failure the list stays as it was: the button beside it asks again. */
export async function loadVideoTasks(): Promise<void> {
  try {
    setState({ tasks: await api.doubao.tasks() });
  } catch (error) {
    console.error("[video tasks]", error);
  }
}

/** A failure of these three reaches the caller. */
export async function makeVideoTask(request: DoubaoGenerateRequest): Promise<DoubaoVideoTask> {
  const task = await askUntilAnswered(api.doubao.generate(request));
  setState(({ tasks }) => ({ tasks: [task, ...tasks.filter(({ id }) => id !== task.id)] }));
  return task;
}

export async function changeVideoTask(id: string, patch: DoubaoTaskPatch): Promise<void> {
  const stored = await api.doubao.updateTask(id, patch);
  setState(({ tasks }) => ({ tasks: tasks.map((task) => (task.id === id ? stored : task)) }));
}

export async function dropVideoTask(id: string): Promise<void> {
  setState({ tasks: await api.doubao.removeTask(id) });
}

/** Where the finished video is: a web address or a path. */
export function videoPlace({
  videoUrl,
  localPath,
}: Pick<DoubaoVideoTask, "videoUrl" | "localPath">): string {
  return (videoUrl || localPath || "").trim();
}

const FILE = /^(?:file:\/\/|(?:[a-z]:)?[\\/])/i;
/** All of a text, or what an app shares amid words of its own; "https://" may be missing. */
const LINK =
  /^(?:https?:\/\/|(?:[a-z\d-]+\.)+[a-z]{2,}\/)[^\s，。！]+$|(?:https?:\/\/|\bwww\.)[!-~]*[\w/=&#%+~-]/i;

/** Where a typed text says that a video is. Fails for one that doesn't: it may still be the prompt. */
export function readVideoPlace(typed: string): string {
  // Windows copies a path with quotation marks around it.
  const text = typed.trim().replace(/^"(.+)"$/, "$1");
  if (FILE.test(text)) return text;
  const [link] = LINK.exec(text) ?? [];
  if (!link) throw new Error("视频链接需为 http(s) 地址、file:// 或本地路径");
  return /^https?:/i.test(link) ? link : `https://${link}`;
}

/** What the creator tells of a finished video. Only a path with a drive letter counts as one. */
export function finishedAt(typed: string): DoubaoTaskPatch {
  const place = readVideoPlace(typed);
  const isPath = /^[a-z]:[\\/]/i.test(place);
  return {
    status: "done",
    videoUrl: isPath ? null : place,
    localPath: isPath ? place : null,
    error: null,
  };
}
