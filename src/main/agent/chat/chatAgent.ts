/*
 * Takes one chat message from the page and sees it answered. The request is checked first, then
 * the question is stored in its session, and only then is it decided who replies: plain text goes
 * to the model, text with a leading slash to a called skill or to the command router. A reply of
 * the model does not travel in the returned answer, which says only that the message was taken or
 * why not. It reaches the chat as pushed pieces and at last as one posted message under the same
 * id.
 */
import { calledSkill } from "../../../shared/calledSkill.ts";
import { newMessageId } from "../../../shared/chatMessages.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import {
  type ChatAnswer,
  type ChatMessage,
  type ChatRequest,
  REPLY_LEFT,
  type Session,
} from "../../../shared/types/session.ts";
import type { SkillManifest } from "../../../shared/types/skills.ts";
import { pushToRenderer } from "../../base/push.ts";
import { secretsOpened } from "../../base/secrets.ts";
import { withoutPictureData } from "../../base/withoutPictureData.ts";
import { ReplyEndless } from "../../services/models/llm.ts";
import { writeWhatCame } from "../../services/sessions/repliesLeft.ts";
import { appendMessage, getSession, sessionsStored } from "../../services/sessions/sessions.ts";
import { getSettingsSync } from "../../services/settings/settings.ts";
import { listLocalSkillsSync } from "../../services/skills/skillsFolder.ts";
import { askForReply } from "./askForReply.ts";
import { commandWord, isCommand, routeCommand } from "./commands.ts";
import { newMessage, postMessage } from "./notes.ts";
import { isLastReply, ReplyStopped, underWay } from "./repliesUnderWay.ts";

/** Answers the page: every failure is an answer too. */
export async function answerChat(request: unknown): Promise<ChatAnswer> {
  if (typeof request !== "object" || request === null) {
    return refusal("参数错误：需要 { sessionId, content }。");
  }
  const { sessionId, content, id, firstTry, oneShot } = request as Record<string, unknown>;
  if (typeof sessionId !== "string" || typeof content !== "string") {
    return refusal("参数错误：sessionId 与 content 必须为字符串。");
  }
  try {
    // The `await` keeps a rejection inside this `try`; a bare `return` would let it pass the
    // `catch`. An `id` or `firstTry` of another type is dropped without refusing the request.
    return await handleSessionChat({
      sessionId,
      content,
      ...(typeof id === "string" && { id }),
      ...(typeof firstTry === "string" && { firstTry }),
      oneShot: oneShot === true,
    });
  } catch (error) {
    return refusal(messageOf(error));
  }
}

export async function handleSessionChat(request: ChatRequest): Promise<ChatAnswer> {
  const { sessionId, content, oneShot, ...known } = request;
  const session = await getSession(sessionId);
  if (!session) return refusal(`会话不存在（id=${sessionId}）`);
  const text = content.trim();
  if (!text) return refusal("消息内容为空。");

  const isSlashed = text.startsWith("/");
  const question = newMessage("user", text, {
    ...known,
    ...(isSlashed && { command: commandWord(text) }),
    ...(oneShot && { oneShot }),
  });
  await appendMessage(sessionId, question);
  if (!isSlashed) return chatReply(session, question);

  await secretsOpened();
  // In a session with a work, a command wins over a skill of the same name. Without a work no
  // command can run, so the text is tried as a skill first.
  const isRun = session.projectId && isCommand(text);
  const skill = isRun ? undefined : calledSkill(text, listLocalSkillsSync());
  if (!skill) return routeCommand(session, question);
  // The id stays that of the question just stored, so the reply still points at it; only the
  // command changes, to the skill's own name.
  const call = { ...question, command: `/${skill.name}` };
  await appendMessage(sessionId, call);
  return chatReply(session, call, skill);
}

/** One reply of the model; a failure becomes a message too. `session` is as it was before the question. */
async function chatReply(
  session: Session,
  question: ChatMessage,
  skill?: SkillManifest,
): Promise<ChatAnswer> {
  const sessionId = session.id;
  const replyTo = question.id;
  await underWay(sessionId, replyTo, async (signal) => {
    // Made before the first piece arrives, since the pieces, the interim copy and the final
    // message must share it.
    const id = newMessageId();
    const shownIn = withoutPictureData();
    let come = "";
    function onPiece(piece: string): void {
      // Gathered even when streaming is off, because a broken-off reply is built from it.
      come += piece;
      const delta = getSettingsSync().streaming && shownIn(piece);
      if (delta) pushToRenderer("chatDelta", { sessionId, messageId: id, replyTo, delta });
    }
    // Keeps the words that came. "断线" after "先写" gives the content "先写" with the error beside it;
    // with nothing but blanks so far, content and error are both "断线", by which the history knows
    // a reply without words.
    const brokenOff = (error: string, more: Partial<ChatMessage>): ChatMessage =>
      newMessage("assistant", come.trim() ? come : error, { id, replyTo, error, ...more });

    // Handed over as a function, so each call takes `come` as it stands at that moment.
    const stopWriting = writeWhatCame(() => ({
      sessionId,
      question,
      reply: brokenOff(REPLY_LEFT, { stopped: true }),
    }));
    let reply: ChatMessage;
    try {
      const answer = await askForReply(session, question, skill, signal, onPiece);
      reply = newMessage("assistant", answer.text, {
        id,
        replyTo,
        ...(answer.isCutOff && { cutOff: true }),
        ...(answer.lacksHistory && { lacksHistory: true }),
      });
    } catch (failure) {
      reply = brokenOff(messageOf(failure), {
        ...((failure instanceof ReplyStopped || failure instanceof ReplyEndless) && {
          stopped: true,
        }),
      });
    }
    // A stopped reply carries an error too, but leaves the session idle.
    const status = reply.error && !reply.stopped ? "error" : "idle";
    // The status is passed on only by the last reply of the session, so that one which ends
    // earlier does not settle it for the others.
    await postMessage(sessionId, reply, isLastReply(sessionId) ? status : undefined);
    stopWriting(sessionsStored());
  });
  // A failed reply is ok as well: its failure has already been posted as a message.
  return { ok: true };
}

function refusal(error: string): ChatAnswer {
  return { ok: false, error };
}
