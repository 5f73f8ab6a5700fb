import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { cutText } from "../../../../shared/text.ts";
import type { DoubaoTaskStatus, DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import type { SessionBrief, SessionStatus } from "../../../../shared/types/session.ts";
import type { Tone } from "../../widgets/tone.ts";

export type TaskKind = "chat" | "video" | "project";

export interface TaskRow {
  kind: TaskKind;
  id: string;
  title: string;
  detail: string;
  status: TaskStatus;
  /** Of a video of which nobody has said yet where it is: its work and the whole prompt, to tell it by. */
  awaited?: string;
}

interface TaskStatus {
  label: string;
  tone: Tone;
}

const PROMPT_LENGTH = 40;

const UNDER_WAY: TaskStatus = { label: "进行中", tone: "primary" };
const SESSION_STATUS: Record<SessionStatus, TaskStatus> = {
  idle: { label: "待续", tone: "neutral" },
  error: { label: "异常", tone: "danger" },
  thinking: UNDER_WAY,
  streaming: UNDER_WAY,
};

const TO_GENERATE: TaskStatus = { label: "待生成", tone: "neutral" };
const VIDEO_STATUS: Record<DoubaoTaskStatus, TaskStatus> = {
  done: { label: "已完成", tone: "success" },
  error: { label: "失败", tone: "danger" },
  running: { label: "生成中", tone: "primary" },
  pending: TO_GENERATE,
};

const DAY = "2026-01-01".length;
const MINUTE = "2026-01-01 00:00".length;

/** With the time as stored, in UTC; a record changed by hand may have none. */
function withTime(detail: string, iso: string, length: number): string {
  return iso ? `${detail} · ${iso.slice(0, length).replace("T", " ")}` : detail;
}

export function sessionRow({ id, title, status, messageCount, updatedAt }: SessionBrief): TaskRow {
  return {
    kind: "chat",
    id,
    title,
    detail: withTime(`对话 · ${messageCount} 条消息`, updatedAt, MINUTE),
    status: SESSION_STATUS[status] ?? UNDER_WAY,
  };
}

export function videoRow(task: DoubaoVideoTask, works: readonly TaskRow[] = []): TaskRow {
  const { id, prompt, model, ratio, durationSec, status, createdAt } = task;
  const work = works.find((each) => each.id === task.projectId);
  return {
    kind: "video",
    id,
    title: cutText(prompt, PROMPT_LENGTH),
    detail: withTime(`豆包免费通道 · ${model} · ${ratio} · ${durationSec}s`, createdAt, MINUTE),
    status: VIDEO_STATUS[status] ?? TO_GENERATE,
    ...(status !== "done" && { awaited: work ? `《${work.title}》${prompt}` : prompt }),
  };
}

export function projectRow(brief: ProjectBrief): TaskRow {
  const { id, kind, title, chapterCount, wordCount, updatedAt } = brief;
  const genre = PROJECT_KIND_META[kind]?.label ?? "";
  const size = `${genre} · ${chapterCount} 章 · ${wordCount.toLocaleString()} 字`;
  return {
    kind: "project",
    id,
    title,
    detail: withTime(size, updatedAt, DAY),
    status: { label: "作品", tone: "neutral" },
  };
}
