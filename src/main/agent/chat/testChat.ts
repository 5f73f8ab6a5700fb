import type { PushEvent, PushEvents } from "../../../shared/contract.ts";
import type { ChatAnswer, ChatRequest, Session } from "../../../shared/types/session.ts";
import { createSession, getSession } from "../../services/sessions/sessions.ts";
import type { TestBed } from "../testBed.ts";

export interface TestChat extends Pick<TestBed, "core" | "asked"> {
  id: string;
  say(content: string, more?: Partial<ChatRequest>): Promise<ChatAnswer>;
  stored(): Promise<Session>;
  /** What the page heard of one kind, in order. */
  pushed<E extends PushEvent>(event: E): PushEvents[E][];
}

type Pushed = { event: PushEvent; payload: unknown };

/** A chat with the model of the test bed. */
export async function startTestChat(
  { core, asked }: TestBed,
  projectId?: string,
): Promise<TestChat> {
  const { id } = await createSession({ projectId });
  const heard: Pushed[] = [];
  core.onPush((event, payload) => heard.push({ event, payload }));
  return {
    core,
    asked,
    id,
    say: (content, more) => core.invoke("sessions.chat", { sessionId: id, content, ...more }),
    async stored() {
      const session = await getSession(id);
      if (!session) throw new Error("the chat is gone");
      return session;
    },
    pushed: <E extends PushEvent>(wanted: E) =>
      heard.filter(({ event }) => event === wanted).map(({ payload }) => payload as PushEvents[E]),
  };
}
