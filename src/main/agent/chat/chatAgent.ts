import { messageOf } from "../../../shared/messageOf.ts";
import { skillKey } from "../../../shared/skillKey.ts";
import type { ChatAnswer, ChatMessage, Session } from "../../../shared/types/session.ts";
import type { SkillManifest } from "../../../shared/types/skills.ts";
import { pushToRenderer } from "../../base/push.ts";
import type { LlmReply } from "../../services/models/completion.ts";
import { ChannelFailure, llmReply } from "../../services/models/llm.ts";
import { getProject } from "../../services/projects/projects.ts";
import {
  appendMessage,
  getSession,
  updateSessionStatus,
} from "../../services/sessions/sessions.ts";
import { getSettingsSync } from "../../services/settings/settings.ts";
import { getEnabledSkillsText, readSkillMd } from "../../services/skills/skillsFolder.ts";
import { optionsOf } from "../modelCall.ts";
import { uid } from "../records.ts";
import { calledSkill } from "./calledSkill.ts";
import { buildChatMessages } from "./chatPrompt.ts";
import { commandWord, isCommand, routeCommand } from "./commands.ts";
import { newMessage, postMessage } from "./notes.ts";
import { ReplyStopped, underWay } from "./repliesUnderWay.ts";

/** A conversation goes back and forth; a studio's prompt asks for a whole work. */
const MAX_CONVERSATION_TOKENS = 4096;

/** Answers the page: every failure is an answer too. */
export async function answerChat(request: unknown): Promise<ChatAnswer> {
  if (typeof request !== "object" || request === null) {
    return refusal("参数错误：需要 { sessionId, content }。");
  }
  const { sessionId, content, oneShot } = request as Record<string, unknown>;
  if (typeof sessionId !== "string" || typeof content !== "string") {
    return refusal("参数错误：sessionId 与 content 必须为字符串。");
  }
  try {
    return await handleSessionChat(sessionId, content, oneShot === true);
  } catch (error) {
    return refusal(messageOf(error));
  }
}

export async function handleSessionChat(
  sessionId: string,
  content: string,
  isOneShot = false,
): Promise<ChatAnswer> {
  const session = await getSession(sessionId);
  if (!session) return refusal(`会话不存在（id=${sessionId}）`);
  const text = content.trim();
  if (!text) return refusal("消息内容为空。");

  if (!text.startsWith("/")) {
    await appendMessage(sessionId, newMessage("user", text));
    return chatReply(session, text, { isOneShot });
  }
  const skill = isCommand(text) ? undefined : calledSkill(text);
  const command = skill ? `/${skill.name}` : commandWord(text);
  await appendMessage(sessionId, newMessage("user", text, { command }));
  return skill ? chatReply(session, text, { skill }) : routeCommand(session, text);
}

interface ReplyOptions {
  skill?: SkillManifest;
  isOneShot?: boolean;
}

/** One reply of the model; a failure becomes a message too. `session` is as it was before `text`. */
async function chatReply(
  session: Session,
  text: string,
  options: ReplyOptions,
): Promise<ChatAnswer> {
  await underWay(session.id, async (signal) => {
    const id = uid("msg_");
    const { streaming } = getSettingsSync();
    let come = "";
    const onPiece = (delta: string) => {
      come += delta;
      if (streaming) pushToRenderer("chatDelta", { sessionId: session.id, messageId: id, delta });
    };
    let reply: ChatMessage;
    try {
      const { text: answer, isCutOff } = await askModel(session, text, options, signal, onPiece);
      reply = newMessage("assistant", answer, { id, ...(isCutOff && { cutOff: true }) });
    } catch (failure) {
      const error = messageOf(failure);
      reply = newMessage("assistant", come.trim() ? come : error, {
        id,
        error,
        ...(failure instanceof ReplyStopped && { stopped: true }),
        ...(failure instanceof ChannelFailure && { mendChannel: true }),
      });
    }
    await postMessage(session.id, reply, reply.error && !reply.stopped ? "error" : "idle");
  });
  return { ok: true };
}

async function askModel(
  session: Session,
  text: string,
  { skill, isOneShot }: ReplyOptions,
  signal: AbortSignal,
  onChunk: (piece: string) => void,
): Promise<LlmReply> {
  await updateSessionStatus(session.id, "thinking");
  const messages = buildChatMessages(text, {
    earlier: session.messages,
    project: session.projectId ? await getProject(session.projectId) : null,
    skillsText: await getEnabledSkillsText(),
    skillInUse: skill && readSkillMd(skillKey(skill)).skillMd,
  });
  const settings = getSettingsSync();
  const { maxTokens, streaming } = settings;
  if (streaming) await updateSessionStatus(session.id, "streaming");
  return llmReply(messages, {
    ...optionsOf(settings),
    maxTokens: isOneShot ? maxTokens : Math.min(maxTokens, MAX_CONVERSATION_TOKENS),
    signal,
    onChunk,
  });
}

function refusal(error: string): ChatAnswer {
  return { ok: false, error };
}
