import type { BridgeApi } from "../../../shared/contract.ts";
import type { Session } from "../../../shared/types/session.ts";
import { changeSession, chat, stopReply } from "./chat/chat.ts";
import { db, setActiveSession } from "./frame/db.ts";
import { now, wait } from "./frame/time.ts";
import { uid } from "./frame/uid.ts";

export const sessions: BridgeApi["sessions"] = {
  async list() {
    await wait(140);
    return db.sessions.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  },
  briefs: async () =>
    (await sessions.list()).map(({ messages, ...session }) => ({
      ...session,
      messageCount: messages.length,
    })),
  get: async (id) => db.sessions.find((session) => session.id === id) ?? null,
  async create(init) {
    const createdAt = now();
    const session: Session = {
      id: uid("sess"),
      title: init?.title?.trim() || "新的会话",
      projectId: init?.projectId ?? null,
      createdAt,
      updatedAt: createdAt,
      status: "idle",
      messages: [],
    };
    db.sessions = [session, ...db.sessions];
    setActiveSession(session.id);
    return session;
  },
  async remove(id) {
    db.sessions = db.sessions.filter((session) => session.id !== id);
  },
  rename: async (id, title) => changed(id, (session) => ({ title: title.trim() || session.title })),
  setProject: async (id, projectId) => changed(id, () => ({ projectId })),
  chat,
  stopReply,
};

/** The core refuses a session that has gone; here nothing is changed and nothing answered. */
function changed(id: string, change: (session: Session) => Partial<Session>): Session {
  return changeSession(id, change) as Session;
}
