import { beforeEach, expect, test, vi } from "vitest";
import type {
  ChatAnswer,
  ChatMessage,
  Session,
  SessionBrief,
} from "../../../../shared/types/session.ts";
import { calls, later, push, script } from "../../api/scriptedApi.ts";
import { useSessions } from "./sessions.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const stored = new Map<string, string>();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
});

const store = useSessions.getState;
const session = (id: string, status: Session["status"] = "idle") =>
  ({ id, title: id, status, messages: [] as ChatMessage[] }) as Session;
const brief = (id: string, status?: Session["status"]): SessionBrief => {
  const { messages, ...listed } = session(id, status);
  return { ...listed, messageCount: messages.length };
};
const reply = (id: string, content: string, replyTo?: string): ChatMessage => ({
  id,
  role: "assistant",
  content,
  createdAt: "",
  ...(replyTo && { replyTo }),
});
/** What was sent last is known by it. */
const asked = () => store().awaited?.id ?? "";
const delta = (messageId: string, text: string, replyTo = asked()) =>
  store().handleChatDelta({ sessionId: "a", messageId, replyTo, delta: text });
const conversation = () =>
  store().sessions[0]?.messages?.map(({ role, content, error }) => `${role}: ${error ?? content}`);

beforeEach(() => {
  stored.clear();
  const sessions = [session("a"), session("b")];
  useSessions.setState({ sessions, activeId: "a", loading: false, awaited: null });
});

test("the words of a session that isn't listed leave the list as it is", () => {
  const { sessions } = store();
  store().handleChatDelta({ sessionId: "page's own", messageId: "m", replyTo: "q", delta: "雨" });
  expect(store().sessions).toBe(sessions);
});

test("a streamed reply takes shape under its question, beside one that a studio awaits", async () => {
  const answer = later<ChatAnswer>();
  script({ "sessions.chat": () => answer.promise });
  const prompt: ChatMessage = { ...reply("p", "原文"), role: "user" };
  useSessions.setState({ sessions: [{ ...session("a"), messages: [prompt] }, session("b")] });
  delta("m0", "润", "p");
  const sent = store().send("你好 ");
  const id = asked();
  expect(calls).toEqual([["sessions.chat", { sessionId: "a", id, content: "你好 " }]]);

  store().select("b");
  delta("m1", "在");
  delta("m0", "色", "p");
  delta("m1", "的");
  const ended = ["user: 原文", "assistant: 润色", "user: 你好 "];
  expect(conversation()).toEqual([...ended, "assistant: 在的"]);

  store().handleChatDone({ sessionId: "a", message: reply("m0", "润色", "p") });
  store().handleChatDone({ sessionId: "a", message: reply("note", "✅ 已写好") });
  expect(store()).toMatchObject({ awaited: { id }, sessions: [{ status: "streaming" }, {}] });
  store().handleChatDone({ sessionId: "a", message: reply("m1", "在的。", id) });
  answer.give({ ok: true });
  await sent;
  expect(conversation()).toEqual([...ended, "assistant: 在的。", "assistant: ✅ 已写好"]);
  expect(store()).toMatchObject({ awaited: null, sessions: [{ status: "idle" }, {}] });
  expect(calls).toHaveLength(1);
});

test.each([
  ["its own words", { ok: false, error: "会话不存在" }, "会话不存在"],
  ["a fixed text without any", { ok: false }, "发送失败"],
])("a refused message is answered with %s", async (_, answer, error) => {
  script({ "sessions.chat": () => answer });
  await store().send("你好");
  expect(conversation()).toEqual(["user: 你好", `assistant: ${error}`]);
  expect(store()).toMatchObject({ awaited: null, sessions: [{ status: "idle" }, {}] });
});

test("a reply that had ended unheard is looked up when it is stopped", async () => {
  script({ "sessions.chat": () => later<ChatAnswer>().promise });
  void store().send("你好");
  script({
    "sessions.stopReply": () => false,
    "sessions.briefs": () => [brief("a")],
    "sessions.get": (id) => session(id),
  });
  await store().stop();
  expect(store().awaited).toBeNull();
});

test("nothing is sent when the text is blank or no session is open", async () => {
  script({});
  await store().send(" \n");
  store().select(null);
  await store().send("你好");
  expect(calls).toEqual([]);
  expect(store().awaited).toBeNull();
});

test("sending is free again when the reply came while no page listened", async () => {
  script({ "sessions.chat": () => ({ ok: true }), "sessions.get": () => session("a", "error") });
  await store().send("你好");
  expect(store().awaited).toBeNull();
});

test("a reply still to come after the answer keeps the wait, until a load finds it complete", async () => {
  script({
    "sessions.chat": () => ({ ok: true }),
    "sessions.get": () => session("a", "thinking"),
    "sessions.briefs": () => [brief("a", "thinking")],
  });
  await store().send("你好");
  await store().load();
  expect(store().awaited).not.toBeNull();

  script({ "sessions.briefs": () => [brief("a")], "sessions.get": () => session("a") });
  await store().load();
  expect(store().awaited).toBeNull();
});

test("a load during a reply keeps what has come of it", async () => {
  const detach = store().attach();
  script({
    "sessions.briefs": () => [brief("a", "streaming")],
    "sessions.get": () => session("a", "streaming"),
  });
  push("chatDelta", { sessionId: "a", messageId: "m1", replyTo: "q", delta: "雨" });
  await store().load();
  expect(conversation()).toEqual(["assistant: 雨"]);
  push("chatDelta", { sessionId: "a", messageId: "m1", replyTo: "q", delta: "夜" });
  push("chatDone", { sessionId: "a", message: reply("m1", "雨夜。") });
  expect(conversation()).toEqual(["assistant: 雨夜。"]);
  detach();
});

test("a late answer doesn't end the wait for a newer message", async () => {
  const first = later<ChatAnswer>();
  script({ "sessions.chat": () => first.promise, "sessions.get": () => session("a") });
  const sent = store().send("一");
  store().handleChatDone({ sessionId: "a", message: reply("m1", "好", asked()) });
  void store().send("二");
  first.give({ ok: true });
  await sent;
  expect(store().awaited).not.toBeNull();
});

test("a load opens the session chosen last, else the first, else none", async () => {
  script({
    "sessions.briefs": () => [brief("a"), brief("b")],
    "sessions.get": (id) => session(id),
  });
  store().select("b");
  store().select(null);
  await store().load();
  expect(store().activeId).toBe("b");

  stored.set("tm.activeSession", "gone");
  await store().load();
  expect(store().activeId).toBe("a");

  script({ "sessions.briefs": () => [] });
  await store().load();
  expect(store().activeId).toBeNull();
});

test("a session's messages come when it is opened, with what has come of a reply", async () => {
  script({
    "sessions.briefs": () => [brief("b"), brief("a", "streaming")],
    "sessions.get": (id) => ({ ...session(id), messages: [reply("1", `${id}说`)] }),
  });
  await store().load();
  expect(store().sessions.map(({ messages }) => messages?.length)).toEqual([1, undefined]);
  delta("m1", "雨");
  store().select("a");
  await vi.waitFor(() => expect(store().sessions[1]?.messages).toHaveLength(2));
  store().select("b");
  expect(calls.filter(([name]) => name === "sessions.get")).toHaveLength(2);
});

test("deleting the open session opens the first that is left; a failure changes nothing", async () => {
  script({});
  await expect(store().remove("a")).rejects.toThrow();
  expect(store().sessions).toHaveLength(2);

  script({ "sessions.remove": () => {} });
  await store().remove("a");
  expect(store().activeId).toBe("b");
  useSessions.setState({ awaited: { sessionId: "b", id: "question" } });
  await store().remove("b");
  expect(store()).toMatchObject({ activeId: null, awaited: null });
  // Nobody would read what is still to come of it.
  expect(calls.at(-1)).toEqual(["sessions.stopReply", "b", "question"]);
});
