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

/** Its messages come when it is opened, and follow what is said from then on. */
export interface ListedSession extends Omit<Session, "messages"> {
  messages?: ChatMessage[];
}

interface SessionsStore {
  sessions: ListedSession[];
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
  /** Ends the session's reply; what has come of it stays. */
  stop: (id: string) => Promise<void>;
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
export function isAnswering(session: Pick<Session, "status"> | null | undefined): boolean {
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
  /** By session id: whose messages are on their way. */
  const readings = new Map<string, Promise<void>>();

  function stopWaiting(): void {
    awaited = null;
    set({ streaming: false });
  }

  function changeSession(id: string, change: (session: ListedSession) => Partial<Session>): void {
    // The pages' own prompts have sessions too: nobody is to draw the list anew for each of their words.
    if (!get().sessions.some((session) => session.id === id)) return;
    set(({ sessions }) => ({
      sessions: sessions.map((session) =>
        session.id === id ? { ...session, ...change(session) } : session,
      ),
    }));
  }

  function readMessages(id: string): Promise<void> {
    const reading = readings.get(id) ?? fetchMessages(id).finally(() => readings.delete(id));
    readings.set(id, reading);
    return reading;
  }

  async function fetchMessages(id: string): Promise<void> {
    const awaitedBefore = awaited;
    const session = await api.sessions.get(id).catch(() => null);
    // What was sent meanwhile may not be in it.
    if (!session || (awaited !== awaitedBefore && awaited?.sessionId === id)) return;
    // The core's copy holds complete messages only.
    const growing = streamingAcc.get(id);
    const messages = growing ? withGrowing(session.messages, growing) : session.messages;
    changeSession(id, () => ({ ...session, messages }));
  }

  const messagesOf = (wanted: string | null) =>
    get().sessions.find(({ id }) => id === wanted)?.messages;

  return {
    sessions: [],
    activeId: null,
    loading: true,
    streaming: false,

    load: async () => {
      set({ loading: true });
      const awaitedBefore = awaited;
      try {
        const briefs = await api.sessions.briefs();
        const stored = readStored(ACTIVE_SESSION_KEY);
        const activeId = (briefs.find(({ id }) => id === stored) ?? briefs[0])?.id ?? null;
        // What is on the screen stays there until it is read again.
        const shown = messagesOf(activeId);
        const sessions = briefs.map(({ messageCount: _, ...session }) =>
          session.id === activeId ? { ...session, messages: shown } : session,
        );
        set({ sessions, activeId });
        if (activeId) await readMessages(activeId);
        // The reply may have come while no page was listening.
        if (awaited && awaited === awaitedBefore) {
          const { sessionId } = awaited;
          if (!isAnswering(get().sessions.find(({ id }) => id === sessionId))) stopWaiting();
        }
      } catch {
        // The old list stays.
      }
      set({ loading: false });
    },

    select: (id) => {
      if (id) writeStored(ACTIVE_SESSION_KEY, id);
      set({ activeId: id });
      if (id && !messagesOf(id)) void readMessages(id);
    },

    create: async (init) => {
      try {
        const session = await api.sessions.create(init);
        writeStored(ACTIVE_SESSION_KEY, session.id);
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
      if (!messagesOf(sessionId)) await readMessages(sessionId);
      const mine = { sessionId };
      awaited = mine;
      changeSession(sessionId, ({ messages = [] }) => ({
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
        changeSession(sessionId, ({ messages = [] }) => ({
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

    stop: async (id) => {
      const isEnding = await api.sessions.stopReply(id).catch(() => false);
      // It had ended before, and this page hasn't heard of it.
      if (!isEnding) await get().load();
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
        messages: messages && withGrowing(messages, growing),
      }));
    },

    handleChatDone: ({ sessionId, message }) => {
      const growing = streamingAcc.get(sessionId);
      if (growing && growing.messageId !== message.id && awaited?.sessionId === sessionId) {
        // A run's note comes between; the reply goes on below it.
        changeSession(sessionId, ({ messages }) => ({
          messages: messages && withGrowing(withLast(messages, message), growing),
        }));
        return;
      }
      streamingAcc.delete(sessionId);
      if (awaited?.sessionId === sessionId) stopWaiting();
      changeSession(sessionId, ({ messages }) => ({
        status: "idle",
        messages: messages && withLast(messages, message),
      }));
    },
  };
});
