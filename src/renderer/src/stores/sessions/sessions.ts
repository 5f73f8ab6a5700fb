import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type {
  ChatDelta,
  ChatDone,
  ChatMessage,
  Session,
  SessionInit,
} from "../../../../shared/types/session.ts";
import { api } from "../../api/bridge.ts";
import { readStored, writeStored } from "../../browser/uiStorage.ts";

const ACTIVE_SESSION_KEY = "tm.activeSession";
const SEND_FAILED = "发送失败";

interface SessionsStore {
  /** The core's list, with the messages added here since it was loaded. */
  sessions: Session[];
  activeId: string | null;
  loading: boolean;
  /** A message was sent and its reply isn't complete: one flag for all sessions. */
  streaming: boolean;

  load: () => Promise<void>;
  select: (id: string | null) => void;
  create: (init?: SessionInit) => Promise<Session | null>;
  /** A failure reaches the caller. */
  remove: (id: string) => Promise<void>;
  /** Sends to the open session. A failure becomes a message of the conversation. */
  send: (content: string) => Promise<void>;
  /**
   * Takes in the replies until the function returned is called. For the app's root: whoever opens the
   * chat page during a reply finds all of it.
   */
  attach: () => () => void;
  handleChatDelta: (delta: ChatDelta) => void;
  handleChatDone: (done: ChatDone) => void;
}

/** A reply that is coming in. */
interface GrowingReply {
  messageId: string;
  text: string;
}

/** Whether the core is at work on the session's last message. */
export function isAnswering(session: Session | null | undefined): boolean {
  return session?.status === "thinking" || session?.status === "streaming";
}

/** The message at the end, in place of an earlier one with its id. */
function withLast(messages: ChatMessage[], message: ChatMessage): ChatMessage[] {
  return [...messages.filter(({ id }) => id !== message.id), message];
}

function withGrowing(messages: ChatMessage[], { messageId, text }: GrowingReply): ChatMessage[] {
  return withLast(messages, {
    id: messageId,
    role: "assistant",
    content: text,
    createdAt: new Date().toISOString(),
  });
}

export const useSessions = create<SessionsStore>((set, get) => {
  /** The send whose reply `streaming` waits for. */
  let awaited: { sessionId: string } | null = null;
  /** By session id. */
  const streamingAcc = new Map<string, GrowingReply>();

  function stopWaiting(): void {
    awaited = null;
    set({ streaming: false });
  }

  function changeSession(id: string, change: (session: Session) => Partial<Session>): void {
    set(({ sessions }) => ({
      sessions: sessions.map((session) =>
        session.id === id ? { ...session, ...change(session) } : session,
      ),
    }));
  }

  return {
    sessions: [],
    activeId: null,
    loading: true,
    streaming: false,

    load: async () => {
      set({ loading: true });
      const awaitedBefore = awaited;
      try {
        // The core's copies hold complete messages only.
        const sessions = (await api.sessions.list()).map((session) => {
          const growing = streamingAcc.get(session.id);
          return growing
            ? { ...session, messages: withGrowing(session.messages, growing) }
            : session;
        });
        const stored = readStored(ACTIVE_SESSION_KEY);
        const active = sessions.find(({ id }) => id === stored) ?? sessions[0];
        set({ sessions, activeId: active?.id ?? null });
        // The reply may have come while no page was listening.
        if (awaited && awaited === awaitedBefore) {
          const { sessionId } = awaited;
          if (!isAnswering(sessions.find(({ id }) => id === sessionId))) stopWaiting();
        }
      } catch {
        // The old list stays.
      }
      set({ loading: false });
    },

    select: (id) => {
      if (id) writeStored(ACTIVE_SESSION_KEY, id);
      set({ activeId: id });
    },

    create: async (init) => {
      try {
        const session = await api.sessions.create(init);
        await get().load();
        get().select(session.id);
        return session;
      } catch {
        return null;
      }
    },

    remove: async (id) => {
      await api.sessions.remove(id);
      set((state) => {
        const sessions = state.sessions.filter((session) => session.id !== id);
        return {
          sessions,
          activeId: state.activeId === id ? (sessions[0]?.id ?? null) : state.activeId,
        };
      });
      if (awaited?.sessionId === id) stopWaiting();
    },

    send: async (content) => {
      const sessionId = get().activeId;
      if (!sessionId || !content.trim()) return;
      const mine = { sessionId };
      awaited = mine;
      changeSession(sessionId, ({ messages }) => ({
        status: "thinking",
        messages: [
          ...messages,
          { id: `tmp-${Date.now()}`, role: "user", content, createdAt: new Date().toISOString() },
        ],
      }));
      set({ streaming: true });

      try {
        const answer = await api.sessions.chat({ sessionId, content });
        if (!answer.ok) throw new Error(answer.error);
      } catch (failure) {
        if (awaited === mine) stopWaiting();
        changeSession(sessionId, ({ messages }) => ({
          status: "idle",
          messages: [
            ...messages,
            {
              id: `err-${Date.now()}`,
              role: "assistant",
              content: "",
              error: messageOf(failure, SEND_FAILED),
              createdAt: new Date().toISOString(),
            },
          ],
        }));
        return;
      }

      // Usually the reply has closed the wait already. It hasn't when no page was listening, and
      // when it is still to come: then the core's copy says so.
      if (awaited !== mine) return;
      const session = await api.sessions.get(sessionId).catch(() => null);
      if (awaited === mine && !isAnswering(session)) stopWaiting();
    },

    attach: () => {
      const stops = [
        api.on.chatDelta(get().handleChatDelta),
        api.on.chatDone(get().handleChatDone),
      ];
      return () => {
        for (const stop of stops) stop();
      };
    },

    handleChatDelta: ({ sessionId, messageId, delta }) => {
      const earlier = streamingAcc.get(sessionId);
      const text = earlier?.messageId === messageId ? earlier.text + delta : delta;
      const growing = { messageId, text };
      streamingAcc.set(sessionId, growing);
      changeSession(sessionId, ({ messages }) => ({
        status: "streaming",
        messages: withGrowing(messages, growing),
      }));
    },

    handleChatDone: ({ sessionId, message }) => {
      const growing = streamingAcc.get(sessionId);
      if (growing && growing.messageId !== message.id && awaited?.sessionId === sessionId) {
        // A run's note comes between; the reply goes on below it.
        changeSession(sessionId, ({ messages }) => ({
          messages: withGrowing(withLast(messages, message), growing),
        }));
        return;
      }
      streamingAcc.delete(sessionId);
      if (awaited?.sessionId === sessionId) stopWaiting();
      changeSession(sessionId, ({ messages }) => ({
        status: "idle",
        messages: withLast(messages, message),
      }));
    },
  };
});
