import { messageOf } from "../../../shared/messageOf.ts";
import { clipLine } from "../../../shared/text.ts";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { ChatAnswer, ChatMessage, Session } from "../../../shared/types/session.ts";
import { pushToRenderer } from "../../base/push.ts";
import { updateSessionStatus } from "../../services/sessions/sessions.ts";
import { BusinessException } from "../errors.ts";
import { isProjectBusy } from "../projectLock.ts";
import { runPipeline } from "../runPipeline.ts";
import { requestFor, resolveTarget } from "./commandTargets.ts";
import { replyDirect } from "./notes.ts";

const ALIASES: Record<PipelineKind, string[]> = {
  outline: ["/outline", "/大纲"],
  characters: ["/characters", "/角色"],
  worldbook: ["/worldbook", "/世界观"],
  "volume-outline": ["/volume-outline", "/卷提纲", "/章节提纲"],
  "chapter-draft": ["/draft", "/写章", "/续写", "/生成"],
  "chapter-review": ["/review", "/审校"],
  "episode-scenes": ["/scenes", "/拆场"],
  "scene-shots": ["/shots", "/分镜"],
  summary: ["/summary", "/台账", "/摘要"],
  "idea-expand": ["/idea", "/灵感", "/扩写"],
};

const COMMAND_MAP = new Map(
  (Object.keys(ALIASES) as PipelineKind[]).flatMap((kind) =>
    ALIASES[kind].map((alias) => [alias, kind] as const),
  ),
);

const USAGE =
  "/outline 大纲｜/角色｜/世界观｜/卷提纲 <卷名>｜/写章 <章节名>｜/续写 <章节名>｜/审校 <章节名>｜/拆场 <章节名>｜/分镜 <章节名>｜/台账 <章节名>｜/灵感 <描述>";

const IN_THE_WORKBENCH =
  "生成大纲、章节或分镜，请在「作品」页打开作品，到它的「工坊」里进行；在这里输入「/」可以选择已安装的技能。";

export function commandWord(text: string): string {
  return text.split(/\s/, 1)[0] ?? "";
}

export function isCommand(text: string): boolean {
  return COMMAND_MAP.has(commandWord(text).toLowerCase());
}

/** Answers at once: notes and runs follow by themselves. */
export function routeCommand({ id, projectId }: Session, message: ChatMessage): ChatAnswer {
  const word = commandWord(message.content);
  const kind = COMMAND_MAP.get(word.toLowerCase());
  if (projectId && kind) {
    execPipelineAsync(id, projectId, kind, message);
  } else {
    const advice = projectId ? `可用命令：\n${USAGE}` : IN_THE_WORKBENCH;
    const refusal = kind ? `「${word}」要在作品里使用。` : `未知命令「${word}」。`;
    replyDirect(id, refusal + advice, message, { refusal: true });
  }
  return { ok: true };
}

/** Acknowledges the command, runs it and tells how it ended. Never fails. */
async function execPipelineAsync(
  sessionId: string,
  projectId: string,
  kind: PipelineKind,
  message: ChatMessage,
): Promise<void> {
  const argument = message.content.slice(commandWord(message.content).length).trim();
  const wish = argument ? `：${clipLine(argument, 80)}` : "";
  // A run that waits has no progress to show.
  const queued = isProjectBusy(projectId) ? "\n这部作品还有任务没做完，这一条排在后面。" : "";
  await replyDirect(
    sessionId,
    `已接收创作指令「${kind}」${wish}。\n进度将实时显示在下方；完成后结果会自动写回作品。${queued}`,
    message,
  );
  const outcome = await runCommand(sessionId, projectId, kind, argument).catch(
    (error) => `❌ 流水线执行失败：${messageOf(error)}`,
  );
  await replyDirect(sessionId, outcome);
  await updateSessionStatus(sessionId, "idle");
}

/** The note on how it ended. */
async function runCommand(
  sessionId: string,
  projectId: string,
  kind: PipelineKind,
  argument: string,
): Promise<string> {
  const request = await resolveTarget(projectId, kind, argument);
  if ("error" in request) return `指令无法执行：${request.error}`;
  await updateSessionStatus(sessionId, "thinking");
  const { ok, message, text, patch } = await runPipeline(
    request,
    (event) => pushToRenderer("pipelineEvent", event),
    undefined,
    {
      sessionId,
      // Runs before this one may have written the chapter that it was about to begin.
      revise: (_request, project) => {
        const revised = requestFor(project, kind, argument);
        if ("error" in revised) throw new BusinessException(revised.error);
        return revised;
      },
    },
  );
  if (!ok) return `❌ ${message}`;
  // What isn't in the work stands nowhere else.
  return `✅ ${message}\n\n${patch ? clipLine(text, 400) : text}`;
}
