import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { cutText } from "../../../../shared/text.ts";
import type { DoubaoTaskStatus, DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import type { Session, SessionStatus } from "../../../../shared/types/session.ts";
import type { Tone } from "../../widgets/tone.ts";

export type TaskKind = "chat" | "video" | "project";

export interface TaskRow {
  kind: TaskKind;
  id: string;
  title: string;
  detail: string;
  status: TaskStatus;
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

/** As stored, in UTC. */
function minuteOf(iso: string): string {
  return iso.slice(0, 16).replace("T", " ");
}

export function sessionRow({ id, title, status, messages, updatedAt }: Session): TaskRow {
  return {
    kind: "chat",
    id,
    title,
    detail: `对话 · ${messages.length} 条消息 · ${minuteOf(updatedAt)}`,
    status: SESSION_STATUS[status] ?? UNDER_WAY,
  };
}

export function videoRow(task: DoubaoVideoTask): TaskRow {
  const { id, prompt, model, ratio, durationSec, status, createdAt } = task;
  return {
    kind: "video",
    id,
    title: cutText(prompt, PROMPT_LENGTH),
    detail: `豆包免费通道 · ${model} · ${ratio} · ${durationSec}s · ${minuteOf(createdAt)}`,
    status: VIDEO_STATUS[status] ?? TO_GENERATE,
  };
}

export function projectRow(brief: ProjectBrief): TaskRow {
  const { id, kind, title, chapterCount, wordCount, updatedAt } = brief;
  const genre = PROJECT_KIND_META[kind]?.label ?? "";
  return {
    kind: "project",
    id,
    title,
    detail: `${genre} · ${chapterCount} 章 · ${wordCount.toLocaleString()} 字 · ${updatedAt.slice(0, 10)}`,
    status: { label: "作品", tone: "neutral" },
  };
}
