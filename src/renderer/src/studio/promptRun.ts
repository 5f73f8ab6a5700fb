import { createStore, type StoreApi } from "zustand/vanilla";
import { messageOf } from "../../../shared/messageOf.ts";
import { api } from "../api/bridge.ts";
import { lastAssistantReply, type Reply, replyIn } from "./reply.ts";

export const REPLY_TIMEOUT_MS = 180_000;
const POLL_INTERVAL_MS = 600;

const SEND_FAILED = "发送失败";

export interface PromptState {
  status: "idle" | "running" | "done" | "error";
  /** The reply as far as it has come; what had come, after a failure. */
  text: string;
  /** Why the last run failed. */
  error: string | null;
  /** The chat session that keeps the run's prompt and reply. */
  sessionId: string | null;
  /** The reply stopped before its end. */
  cutOff: boolean;
  /** The newest whole reply: a later run that fails leaves it. */
  reply: KeptReply | null;
}

export interface KeptReply {
  text: string;
  cutOff: boolean;
  /** Tells one run's reply from another's. */
  sessionId: string;
}

/** Either `text` or `error`; neither when the run was given up for another one. */
export interface SessionPromptResult {
  text: string | null;
  error: string | null;
  sessionId: string | null;
}

export interface PromptRun {
  state: StoreApi<PromptState>;
  /** One reply to one prompt, in a chat session of its own under `title`. Never fails. */
  run: (title: string, prompt: string) => Promise<SessionPromptResult>;
  /** Forgets everything, the run under way too; its reply stays in its session. */
  reset: () => void;
}

const NOTHING_RUN: PromptState = {
  status: "idle",
  text: "",
  error: null,
  sessionId: null,
  cutOff: false,
  reply: null,
};

const runs = new Map<string, PromptRun>();

/** The run of this name: it goes on and keeps its reply while its page isn't shown. */
export function promptRun(key: string): PromptRun {
  const known = runs.get(key);
  if (known) return known;
  const made = newPromptRun();
  runs.set(key, made);
  return made;
}

export function newPromptRun(): PromptRun {
  const state = createStore<PromptState>(() => NOTHING_RUN);
  /** Gives up the run under way. */
  let supersede = () => {};

  function reset(): void {
    supersede();
    state.setState(NOTHING_RUN, true);
  }

  function run(title: string, prompt: string): Promise<SessionPromptResult> {
    if (!prompt.trim()) {
      const error = "提示词为空，请先填写创作条件。";
      return Promise.resolve({ text: null, error, sessionId: null });
    }
    supersede();
    state.setState({ ...NOTHING_RUN, status: "running", reply: state.getState().reply }, true);

    return new Promise((answer) => {
      let sessionId: string | null = null;
      /** The run's outcome is known, or nobody wants it any more. */
      let isSettled = false;

      const stops = [
        api.on.chatDelta((push) => {
          if (push.sessionId !== sessionId) return;
          state.setState(({ text }) => ({ text: text + push.delta }));
        }),
        api.on.chatDone(({ sessionId: id, message, error }) => {
          if (id !== sessionId) return;
          const reply = error ? { content: message?.content ?? "", error } : replyIn(message);
          if (reply) settle(reply);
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

      function settle({ content, error, cutOff = false }: Reply): void {
        if (isSettled) return;
        if (error) {
          state.setState({ status: "error", error });
          end({ text: null, error });
        } else {
          const reply = sessionId === null ? null : { text: content, cutOff, sessionId };
          state.setState({ status: "done", text: content, cutOff, reply });
          end({ text: content, error: null });
        }
      }
      const fail = (error: string) => settle({ content: "", error });

      /** The creator deleted the run's session in the chat: what came of the reply is all there is. */
      function settleRemoved(): void {
        const { text } = state.getState();
        if (text.trim()) settle({ content: text });
        else fail("这次生成的会话已被删除，没有留下回复。");
      }

      async function ask(): Promise<void> {
        const session = await api.sessions.create({ title }).catch(() => null);
        if (isSettled) return;
        if (!session) return fail("创建生成会话失败，请稍后重试。");
        sessionId = session.id;
        state.setState({ sessionId });

        const refusal = await api.sessions.chat({ sessionId, content: prompt }).then(
          ({ ok, error }) => (ok ? null : error || SEND_FAILED),
          (error) => messageOf(error, SEND_FAILED),
        );
        if (refusal) return fail(refusal);

        // Answered once the reply is stored, or at once by a back-end that stores it later.
        const deadline = Date.now() + REPLY_TIMEOUT_MS;
        while (!isSettled && Date.now() < deadline) {
          const stored = await api.sessions.get(session.id).catch(() => undefined);
          if (stored === null) return settleRemoved();
          const reply = lastAssistantReply(stored?.messages);
          if (reply) return settle(reply);
          await new Promise((resolve) => setTimeout(resolve, POLL_INTERVAL_MS));
        }
        fail("生成超时：没有等到模型回复。请检查模型配置与网络后重试。");
      }
      void ask();
    });
  }

  return { state, run, reset };
}
