import { createStore, type StoreApi } from "zustand/vanilla";
import { newMessageId } from "../../../shared/chatMessages.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { spokenRefusal } from "../../../shared/spokenRefusal.ts";
import { linesOf } from "../../../shared/text.ts";
import { type ChatMessage, REPLY_LEFT, REPLY_STOPPED } from "../../../shared/types/session.ts";
import { QUOTE_MARKS, withoutDressing } from "../../../shared/withoutDressing.ts";
import { repliesAround } from "../../../shared/workReplies.ts";
import { api } from "../api/bridge.ts";
import { byWork, forgetEntry } from "../stores/projects/byWork.ts";
import { askUntilAnswered } from "../stores/projects/leaving.ts";
import { onProjectRemoved } from "../stores/projects/projects.ts";
import { likeSample } from "../stores/typed/likeSample.ts";
import { saveTyped } from "../stores/typed/saveTyped.ts";
import { readPlace, typedAt, writeTyped } from "../stores/typed/typedPlaces.ts";
import { GO_ON, joinParts } from "./joinParts.ts";
import { lastAssistantReply, type Reply, replyIn } from "./reply.ts";

export const REPLY_TIMEOUT_MS = 180_000;
const POLL_INTERVAL_MS = 600;

/** So often at most a model is asked for one reply: first with the prompt, then to go on. */
const MOST_TURNS = 6;

const SEND_FAILED = "发送失败";

export interface PromptState {
  status: "idle" | "running" | "done" | "error";
  /** The reply as far as it has come; what had come, after a failure. */
  text: string;
  /** Why the last run failed. */
  error: string | null;
  /** The chat session that keeps the run's prompt and reply. */
  sessionId: string | null;
  /** What the prompt is about, if the run was told. */
  source: string;
  /** The reply stopped before its end. */
  cutOff: boolean;
  /** The newest reply: a later run that fails leaves it. */
  reply: StoredReply | null;
}

export interface StoredReply {
  /** Without what the model puts around its work. */
  text: string;
  /** What the model put around it. */
  before?: string;
  behind?: string;
  /** What the prompt was about, if the run was told. */
  source: string;
  cutOff: boolean;
  /** Tells one run's reply from another's. */
  sessionId: string;
}

/** As the model wrote it, for whoever looks for parts between fences. */
export const wholeReply = ({ before = "", text, behind = "" }: StoredReply) =>
  before + text + behind;

/** Either `text` or `error`; neither when the run was stopped, or given up for another one. */
export interface SessionPromptResult {
  text: string | null;
  error: string | null;
  sessionId: string | null;
  /** Of two replies one stays here: the beginning that gave way is only in its chat. */
  gaveWay?: "this" | "earlier";
}

export type RunPrompt = (
  title: string,
  prompt: string,
  source?: string,
) => Promise<SessionPromptResult>;

export interface PromptRun {
  state: StoreApi<PromptState>;
  /**
   * One reply to one prompt, in a chat session of its own under `title`. Never fails. One that is cut off
   * is continued. `source` comes back with the reply.
   */
  run: RunPrompt;
  /**
   * Ends the run under way. What has come is its reply, unless an earlier one is whole or much longer.
   * Answers whether the model was still writing.
   */
  stop: () => Promise<boolean>;
  /** Forgets everything, the run under way too; its reply stays in its session. */
  reset: () => void;
}

const NOTHING_RUN: PromptState = {
  status: "idle",
  text: "",
  error: null,
  sessionId: null,
  source: "",
  cutOff: false,
  reply: null,
};

const runs = new Map<string, PromptRun>();

/** Where the newest reply of a run lies: it is there again after a restart. */
const placeOf = (key: string) => `replies/${key}`;

const SAMPLE: StoredReply = { text: "", source: "", cutOff: false, sessionId: "" };
const replyFrom = (value: unknown) => (isRecord(value) ? likeSample(SAMPLE, value) : null);

type RunUnderWay = Pick<StoredReply, "sessionId" | "source">;

/** A run that the program's end broke off is found by the next start. */
const useUnderWay = byWork<RunUnderWay>();
saveTyped("runsUnderWay", useUnderWay, (runs) => runs, { sessionId: "", source: "" });

/**
 * The run of this name: it goes on and keeps its reply while its page isn't shown. A name that begins
 * with a work's id and a slash goes with the work.
 */
export function promptRun(key: string): PromptRun {
  const known = runs.get(key);
  if (known) return known;
  const place = placeOf(key);
  /** As the disk has it. */
  let stored: StoredReply | null = null;
  const take = (value: unknown) => {
    stored = replyFrom(value);
    return stored;
  };
  const earlier = repliesAround(place) ? readPlace(place).then(take) : take(typedAt(place));
  const made = newPromptRun(earlier, useUnderWay.getState()[key]);
  runs.set(key, made);
  made.state.subscribe(({ reply, status, sessionId, source }, before) => {
    if (runs.get(key) !== made) return;
    if (status !== before.status || sessionId !== before.sessionId) {
      if (status === "running" && sessionId) useUnderWay.setState({ [key]: { sessionId, source } });
      else forgetEntry(useUnderWay, key);
    }
    if (reply === stored) return;
    stored = reply;
    void writeTyped(place, reply);
  });
  return made;
}

/** The name has nothing of its run any more. One under way goes on for whoever awaits it. */
export function leaveRun(key: string): void {
  runs.delete(key);
  void writeTyped(placeOf(key), null);
  forgetEntry(useUnderWay, key);
}

onProjectRemoved((projectId) => {
  for (const key of runs.keys()) if (key.startsWith(`${projectId}/`)) leaveRun(key);
});

/** An earlier reply that has to be read first comes a moment later. */
export function newPromptRun(
  earlier: StoredReply | null | Promise<StoredReply | null> = null,
  brokenOff?: RunUnderWay,
): PromptRun {
  const isThere = !(earlier instanceof Promise);
  const state = createStore(() => stateAtStart(isThere ? earlier : null, brokenOff));
  if (!isThere) void takeEarlier(state, earlier, brokenOff);
  else if (brokenOff) void takeWhatCame(state, brokenOff);
  /** Gives up the run under way. */
  let supersede = () => {};
  /** Ends it with what has come of its reply. */
  let cutShort = () => {};
  /** The prompt that is being answered. The creator may say other things in the same session. */
  let asked = "";

  async function stop(): Promise<boolean> {
    const { status, sessionId } = state.getState();
    if (status !== "running") return false;
    const endThisRun = cutShort;
    const isEnding =
      sessionId !== null && (await api.sessions.stopReply(sessionId, asked).catch(() => false));
    // Else the reply is on its way, with all that has come.
    if (!isEnding) endThisRun();
    return isEnding;
  }

  function reset(): void {
    supersede();
    state.setState(NOTHING_RUN, true);
  }

  function run(title: string, prompt: string, source = ""): Promise<SessionPromptResult> {
    if (!prompt.trim()) {
      const error = "提示词为空，请先填写创作条件。";
      return Promise.resolve({ text: null, error, sessionId: null });
    }
    supersede();
    const { reply } = state.getState();
    state.setState({ ...NOTHING_RUN, status: "running", source, reply }, true);

    return new Promise((answer) => {
      let sessionId: string | null = null;
      /** The run's outcome is known, or nobody wants it any more. */
      let isSettled = false;
      /** Takes the reply that is awaited; the first one counts. */
      let take = (_: Reply) => {};

      const stops = [
        api.on.chatDelta((push) => {
          if (push.sessionId !== sessionId || push.replyTo !== asked) return;
          state.setState(({ text }) => ({ text: text + push.delta }));
        }),
        api.on.chatDone(({ sessionId: id, message, error }) => {
          if (id !== sessionId || message.replyTo !== asked) return;
          const reply = replyIn({ ...message, ...(error && { error }) });
          if (reply) take(reply);
        }),
      ];
      function end(result: Omit<SessionPromptResult, "sessionId">): void {
        isSettled = true;
        for (const stop of stops) stop();
        answer({ ...result, sessionId });
      }
      supersede = () => {
        if (!isSettled) end({ text: null, error: null });
      };

      function settle(outcome: Reply): void {
        if (isSettled) return;
        const { error, stopped } = outcome;
        const before = state.getState();
        const come = spokenRefusal(before.text) ? "" : before.text;
        const content = saidIn(outcome) || come;
        state.setState({ text: come, ...outcomeState(before, { ...outcome, content }, prompt) });
        const { text, reply } = state.getState();
        const replyThatWent = reply === before.reply ? "this" : "earlier";
        const gaveWay = before.reply && content.trim() ? replyThatWent : undefined;
        end(error ? { text: null, error: stopped ? null : error, gaveWay } : { text, error: null });
      }

      cutShort = () => settle({ ...failure(REPLY_STOPPED), stopped: true });

      async function ask(): Promise<void> {
        const session = await api.sessions.create({ title }).catch(() => null);
        if (isSettled) return;
        if (!session) return settle(failure("创建生成会话失败，请稍后重试。"));
        sessionId = session.id;
        state.setState({ sessionId });

        let reply = await replyTo(prompt, session.id);
        for (let turn = 1; reply.cutOff && turn < MOST_TURNS; turn += 1) {
          const { content } = reply;
          state.setState({ text: content });
          const next = await replyTo(GO_ON, session.id);
          const joined = joinParts(content, saidIn(next), prompt);
          const isLonger = joined.length > content.length;
          reply = { ...next, content: isLonger || !next.cutOff ? joined : content };
          if (!isLonger) break;
        }
        settle(reply);
      }

      /** Never answers once the run is settled. */
      function replyTo(content: string, id: string): Promise<Reply> {
        return new Promise((resolve) => {
          let isAwaited = true;
          const takeOnce = (reply: Reply) => {
            if (isAwaited && !isSettled) resolve(reply);
            isAwaited = false;
          };
          take = takeOnce;
          asked = newMessageId();
          void lookForReply(content, id, () => isAwaited && !isSettled).then(takeOnce);
        });
      }

      async function lookForReply(
        content: string,
        id: string,
        isAwaited: () => boolean,
      ): Promise<Reply> {
        const shown = state.getState().text.length;
        const question = { sessionId: id, content, id: asked, oneShot: true };
        const refusal = await api.sessions.chat(question).then(
          ({ ok, error }) => (ok ? null : error || SEND_FAILED),
          (error) => messageOf(error, SEND_FAILED),
        );
        if (refusal) return failure(refusal);

        // Answered once the reply is stored, or at once by a back-end that stores it later.
        const deadline = Date.now() + REPLY_TIMEOUT_MS;
        while (isAwaited() && Date.now() < deadline) {
          const stored = await api.sessions.get(id).catch(() => undefined);
          if (stored === null) {
            // The creator deleted the session in the chat: what came of the reply is all there is.
            const come = state.getState().text.slice(shown);
            const nothing = "这次生成的会话已被删除，没有留下回复。";
            return come.trim() ? { content: come } : failure(nothing);
          }
          const answers = stored?.messages.filter(({ replyTo }) => replyTo === question.id);
          const reply = lastAssistantReply(answers);
          if (reply) return reply;
          await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
        }
        return failure("生成超时：没有等到模型回复。请检查模型配置与网络后重试。");
      }

      void ask();
    });
  }

  return { state, run: (...prompt) => askUntilAnswered(run(...prompt)), stop, reset };
}

function stateAtStart(reply: StoredReply | null, brokenOff?: RunUnderWay): PromptState {
  if (brokenOff) return { ...NOTHING_RUN, status: "error", error: REPLY_LEFT, reply };
  if (!reply) return { ...NOTHING_RUN };
  const { text, source, cutOff, sessionId } = reply;
  return { status: "done", text, error: null, sessionId, source, cutOff, reply };
}

async function takeEarlier(
  state: StoreApi<PromptState>,
  earlier: Promise<StoredReply | null>,
  brokenOff?: RunUnderWay,
): Promise<void> {
  const atStart = state.getState();
  const reply = await earlier;
  if (state.getState() !== atStart) {
    // The creator has started another run meanwhile, which may fail.
    state.setState((now) => ({ reply: now.reply ?? reply }));
    return;
  }
  if (reply) state.setState(stateAtStart(reply, brokenOff));
  if (brokenOff) await takeWhatCame(state, brokenOff);
}

/** How a run stands once its reply has ended. `content` is what the model said, failure or not. */
function outcomeState(
  { reply: earlier, sessionId, source }: PromptState,
  { content, error, cutOff = false, stopped }: Reply,
  prompt: string,
): Partial<PromptState> {
  const whole = linesOf(content).join("\n");
  const text = withoutDressing(whole, { given: prompt });
  const [before, behind] = sidesOf(text, whole);
  const reply = sessionId && text ? { before, text, behind, source, cutOff, sessionId } : null;
  if (!error) return { status: "done", text, cutOff, error: null, reply };
  // No whole reply gives way to a beginning, nor does a much longer beginning.
  const isBetter = !earlier || (earlier.cutOff && text.length >= earlier.text.length / 2);
  const staying = reply && isBetter ? { ...reply, cutOff: true } : earlier;
  if (!stopped) return { status: "error", error, reply: staying };
  const shown = { text: staying?.text ?? "", cutOff: staying?.cutOff ?? false };
  return { status: staying ? "done" : "idle", ...shown, reply: staying };
}

/** What stands around a text that is a piece of the whole, or of what this quotes. */
function sidesOf(text: string, whole: string): [before: string, behind: string] {
  const from = whole.includes(text) ? whole : whole.replace(QUOTE_MARKS, "");
  const start = from.indexOf(text);
  return [from.slice(0, start), from.slice(start + text.length)];
}

/** The core has stored what came of the reply before the program ended; sometimes that is all of it. */
async function takeWhatCame(state: StoreApi<PromptState>, run: RunUnderWay): Promise<void> {
  const atStart = state.getState();
  const session = await api.sessions.get(run.sessionId).catch(() => null);
  // The creator may have started another run meanwhile.
  if (state.getState() !== atStart) return;
  const messages = session?.messages ?? [];
  const prompt = messages.find(({ role }) => role === "user")?.content ?? "";
  const said = ownReplies(messages).flatMap((message) => replyIn(message) ?? []);
  const last = said.at(-1);
  const content = said.map(saidIn).reduce((all, next) => joinParts(all, next, prompt), "");
  const isWhole = last && !last.error && !last.cutOff;
  const error = isWhole ? undefined : (last?.error ?? REPLY_LEFT);
  const asked = { ...atStart, ...run };
  state.setState({ ...run, text: content, ...outcomeState(asked, { content, error }, prompt) });
}

/** Those to the run's prompts: the first message, and what asked for the rest. */
function ownReplies(messages: readonly ChatMessage[]): ChatMessage[] {
  let isOwn = false;
  return messages.filter((message, place) => {
    if (message.role === "user") isOwn = place === 0 || message.oneShot === true;
    return message.role === "assistant" && isOwn;
  });
}

const failure = (error: string): Reply => ({ content: error, error });

/** A failure before the first word stands in the place of the reply. */
const saidIn = ({ content, error }: Reply) => (content === error ? "" : content);
