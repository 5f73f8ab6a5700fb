import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  type ChatMessage,
  type ChatRequest,
  REPLY_LEFT,
  type Session,
} from "../../../shared/types/session.ts";
import { calls, later, push, script } from "../api/scriptedApi.ts";
import { useProjects } from "../stores/projects/projects.ts";
import { newPromptRun, promptRun, REPLY_TIMEOUT_MS, wholeReply } from "./promptRun.ts";
import { lastAssistantReply } from "./reply.ts";

vi.mock("../api/bridge.ts", () => import("../api/scriptedApi.ts"));

/** The id of the prompt that was sent last. */
const asked = () => {
  const [, request] = calls.findLast(([name]) => name === "sessions.chat") ?? [];
  return (request as ChatRequest).id ?? "";
};

const said = (content: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id: content,
  role: "assistant",
  content,
  createdAt: "",
  ...more,
});

/** What the sessions hold, by id. */
let stored: Record<string, ChatMessage[]>;

beforeEach(() => {
  vi.useFakeTimers();
  stored = {};
  script({
    "sessions.create": (init) => {
      const id = `s${Object.keys(stored).length + 1}`;
      stored[id] = [];
      return { id, title: init?.title } as Session;
    },
    "sessions.chat": ({ sessionId, content, id }) => {
      stored[sessionId]?.push(said(content, { role: "user" }), said("答复", { replyTo: id }));
      return { ok: true };
    },
    "sessions.get": (id) => ({ id, messages: stored[id] }) as Session,
  });
});
afterEach(() => {
  vi.useRealTimers();
});

test("a run sends its prompt into a session of its own and answers the stored reply", async () => {
  const { run, state } = newPromptRun();
  expect(await run("灵感设计", " ")).toMatchObject({ error: "提示词为空，请先填写创作条件。" });
  expect(calls).toEqual([]);

  const result = await run("灵感设计", "写一个故事 ");
  expect(result).toEqual({ text: "答复", error: null, sessionId: "s1" });
  expect(calls.slice(0, 2)).toEqual([
    ["sessions.create", { title: "灵感设计" }],
    ["sessions.chat", { sessionId: "s1", content: "写一个故事 ", id: asked(), oneShot: true }],
  ]);
  expect(state.getState()).toMatchObject({ status: "done", text: "答复", sessionId: "s1" });
});

test("pieces join, and the outcome that comes first stays", async () => {
  const answer = later<{ ok: boolean }>();
  script({
    "sessions.create": () => ({ id: "s1" }) as Session,
    "sessions.chat": () => answer.promise,
  });
  const { run, state } = newPromptRun();
  const result = run("润色大师", "原文");
  await vi.advanceTimersByTimeAsync(0);
  const chat = { sessionId: "s1", messageId: "n", replyTo: "the creator's own", delta: "闲谈" };
  push("chatDelta", chat);
  push("chatDelta", { sessionId: "s1", messageId: "m", replyTo: asked(), delta: "前半" });
  push("chatDone", { sessionId: "s1", message: said("闲谈", { replyTo: chat.replyTo }) });
  expect(state.getState()).toMatchObject({ status: "running", text: "前半" });

  push("chatDone", { sessionId: "s1", message: said("前半后半", { replyTo: asked() }) });
  expect((await result).text).toBe("前半后半");
  push("chatDone", {
    sessionId: "s1",
    message: said("晚到", { replyTo: asked() }),
    error: "晚到的失败",
  });
  answer.give({ ok: false });
  await vi.advanceTimersByTimeAsync(REPLY_TIMEOUT_MS * 2);
  expect(state.getState()).toMatchObject({ status: "done", text: "前半后半", cutOff: false });
});

/** The model writes these one after another, each in its turn. */
function modelWrites(...replies: ChatMessage[]) {
  const messages: ChatMessage[] = [];
  script({
    "sessions.create": () => ({ id: "s1" }) as Session,
    "sessions.chat": ({ content, id }) => {
      const reply = replies.shift() ?? said("没有了");
      messages.push(said(content, { role: "user" }), { ...reply, replyTo: id }, said("闲谈"));
      return { ok: true };
    },
    "sessions.get": () => ({ messages }) as unknown as Session,
  });
}

test("a reply that is cut off is continued, and comes without what stands around it", async () => {
  modelWrites(
    said("好的，以下是润色稿：\n雨停", { cutOff: true }),
    said("了。\n灯灭了。\n\n希望你喜欢！"),
  );
  const { run, state } = newPromptRun();
  expect((await run("润色大师", "原文", "雨")).text).toBe("雨停了。\n灯灭了。");
  expect(state.getState().reply).toMatchObject({ cutOff: false, source: "雨" });
});

test("asking for the rest has an end, and a beginning that stays one says so", async () => {
  const { run, state } = newPromptRun();
  const pieces = [..."一二三四五六七八"].map((piece) => said(piece.repeat(9), { cutOff: true }));
  modelWrites(...pieces);
  expect((await run("润色大师", "原文")).text).toHaveLength(6 * 9);
  expect(state.getState().cutOff).toBe(true);

  const failed = newPromptRun();
  modelWrites(said("雨停", { cutOff: true }), said("余额不足", { error: "余额不足" }));
  expect(await failed.run("润色大师", "原文")).toMatchObject({ text: null, error: "余额不足" });
  expect(failed.state.getState().reply).toMatchObject({ text: "雨停", cutOff: true });
});

test("a run fails with its reason, and the earlier reply is still there", async () => {
  const { run, state } = newPromptRun();
  await run("灵感设计", "一");
  const failures = [
    ["模型不可用", { "sessions.chat": () => ({ ok: false, error: "模型不可用" }) }],
    ["发送失败", { "sessions.chat": () => ({ ok: false }) }],
    ["创建生成会话失败，请稍后重试。", { "sessions.create": () => Promise.reject() }],
    [
      "这次生成的会话已被删除，没有留下回复。",
      { "sessions.chat": () => ({ ok: true }), "sessions.get": () => null },
    ],
    [
      "HTTP 500",
      {
        "sessions.chat": () => ({ ok: true }),
        "sessions.get": () =>
          ({ messages: [said("HTTP 500", { error: "HTTP 500", replyTo: asked() })] }) as Session,
      },
    ],
  ] as const;
  for (const [error, answers] of failures) {
    script({ "sessions.create": () => ({ id: "s2" }) as Session, ...answers });
    expect(await run("灵感设计", "二")).toMatchObject({ text: null, error });
    expect(state.getState()).toMatchObject({ status: "error", error, reply: { text: "答复" } });
  }
});

test("a model that says no has written nothing", async () => {
  const refusal = "抱歉，我无法生成此类内容。";
  modelWrites(said("雨停", { cutOff: true }), said(refusal), said(refusal));
  const { run, state } = newPromptRun();
  const error = expect.stringContaining(refusal);
  expect(await run("润色大师", "原文")).toMatchObject({ text: null, error });
  expect(state.getState().reply).toMatchObject({ text: "雨停", cutOff: true });

  state.setState({ reply: null });
  script({
    "sessions.create": () => ({ id: "s1" }) as Session,
    "sessions.chat": () => later<{ ok: boolean }>().promise,
  });
  const again = run("润色大师", "原文");
  await vi.advanceTimersByTimeAsync(0);
  push("chatDelta", { sessionId: "s1", messageId: "m", replyTo: asked(), delta: refusal });
  push("chatDone", { sessionId: "s1", message: said(refusal, { replyTo: asked() }) });
  expect(await again).toMatchObject({ text: null, error });
  expect(state.getState()).toMatchObject({ status: "error", reply: null });
});

test("no reply in time is a failure that a late one doesn't undo", async () => {
  script({
    "sessions.create": () => ({ id: "s1" }) as Session,
    "sessions.chat": () => ({ ok: true }),
    "sessions.get": () => ({ messages: [said("")] }) as unknown as Session,
  });
  const { run, state } = newPromptRun();
  const result = run("灵感设计", "一");
  await vi.advanceTimersByTimeAsync(REPLY_TIMEOUT_MS + 1000);
  expect((await result).error).toMatch(/^生成超时/);
  push("chatDone", { sessionId: "s1", message: said("晚到", { replyTo: asked() }) });
  expect(state.getState().status).toBe("error");
});

test("of a reply that is stopped the beginning stays, unless the earlier one is more", async () => {
  const { run, stop, state } = newPromptRun();
  for (const [written, text, gaveWay] of [
    ["雨停了。", "雨停了。"],
    ["灯", "雨停了。", "this"],
    ["灯灭", "灯灭", "earlier"],
  ] as [string, string, string?][]) {
    script({
      "sessions.create": () => ({ id: written }) as Session,
      "sessions.chat": () => later<{ ok: boolean }>().promise,
      "sessions.stopReply": (sessionId, replyTo) => {
        const message = said(written, { replyTo, error: "已停止生成。", stopped: true });
        push("chatDone", { sessionId, message, error: "已停止生成。" });
        return true;
      },
    });
    const result = run("润色大师", "原文");
    await vi.advanceTimersByTimeAsync(0);
    await stop();
    expect(await result).toEqual({ text: null, error: null, sessionId: written, gaveWay });
    const reply = { text, cutOff: true };
    expect(state.getState()).toMatchObject({ status: "done", error: null, reply });
  }
});

test("a run can be stopped before its session is there", async () => {
  const { run, stop, state } = newPromptRun();
  script({ "sessions.create": () => later<Session>().promise });
  const result = run("润色大师", "原文");
  await stop();
  expect(await result).toMatchObject({ text: null, error: null });
  expect(state.getState()).toMatchObject({ status: "idle", error: null, reply: null });
});

test("a newer run or a reset gives up the one under way", async () => {
  const { run, reset, state } = newPromptRun();
  const first = run("灵感设计", "一");
  const second = run("灵感设计", "二");
  expect(await first).toEqual({ text: null, error: null, sessionId: null });
  expect((await second).text).toBe("答复");

  const third = run("灵感设计", "三");
  reset();
  expect((await third).text).toBeNull();
  await vi.advanceTimersByTimeAsync(5000);
  expect(state.getState()).toMatchObject({ status: "idle", text: "", reply: null });
});

test("a reply that comes for a work that was deleted is stored nowhere", async () => {
  const keep = vi.fn();
  const answer = later<{ ok: boolean }>();
  script({
    "sessions.create": () => ({ id: "s1" }) as Session,
    "sessions.chat": () => answer.promise,
    "projects.remove": () => {},
    "typed.keep": keep,
    "typed.get": () => null,
  });
  const result = promptRun("p/c/diagnose").run("剧本诊断", "原文");
  await vi.advanceTimersByTimeAsync(1000);
  await useProjects.getState().remove("p");
  push("chatDone", { sessionId: "s1", message: said("答复", { replyTo: asked() }) });
  expect((await result).text).toBe("答复");
  await vi.advanceTimersByTimeAsync(1000);
  expect(keep.mock.calls.filter(([, value]) => value !== null)).toHaveLength(1);
  expect(promptRun("p/c/diagnose").state.getState().reply).toBeNull();
});

test("an earlier reply that is read late leaves a newer run alone, and is there when that fails", async () => {
  const earlier = { text: "昨天的", source: "雨", cutOff: false, sessionId: "s0" };
  const untouched = newPromptRun(Promise.resolve(earlier));
  await vi.advanceTimersByTimeAsync(0);
  expect(untouched.state.getState()).toMatchObject({
    status: "done",
    text: "昨天的",
    source: "雨",
  });

  const read = later<typeof earlier>();
  const { run, state } = newPromptRun(read.promise);
  script({ "sessions.create": () => later<Session>().promise });
  void run("剧本诊断", "原文");
  read.give(earlier);
  await vi.advanceTimersByTimeAsync(0);
  expect(state.getState()).toMatchObject({ status: "running", text: "", reply: earlier });
});

test("the last usable message of the model is the reply", () => {
  const own = said("谢谢", { role: "user" });
  expect(lastAssistantReply([said("一"), said("二"), said(" "), own])).toEqual({ content: "二" });
  expect(lastAssistantReply([own])).toBeNull();
});

test.each([
  ["what came of it", [said("雨停", { error: REPLY_LEFT, stopped: true })], "雨停", REPLY_LEFT],
  ["all of it", [said("雨停", { cutOff: true }), said("了。")], "雨停了。", null],
  ["nothing", [], undefined, REPLY_LEFT],
])("a run that the program's end broke off left %s", async (_, replies, text, error) => {
  const chat = [said("在吗", { role: "user" }), said("在")];
  stored.s1 = [said("原文", { role: "user" }), ...replies, ...chat];
  const { state } = newPromptRun(undefined, { sessionId: "s1", source: "雨" });
  // Known before the core has answered: a wizard doesn't skip the step.
  expect(state.getState()).toMatchObject({ status: "error", error: REPLY_LEFT });
  await vi.advanceTimersByTimeAsync(0);
  const { reply, ...shown } = state.getState();
  expect(shown).toMatchObject({ status: error ? "error" : "done", error });
  expect(reply?.text).toBe(text);
  if (reply) expect(reply).toMatchObject({ source: "雨", cutOff: error !== null });
});

test("a reply that was whole when the program ended is there as the model wrote it", async () => {
  const written = "好的，以下是修正稿：\n```\n雨停了。\n```";
  stored.s1 = [said("原文", { role: "user" }), said(written)];
  const { state } = newPromptRun(undefined, { sessionId: "s1", source: "" });
  await vi.advanceTimersByTimeAsync(0);
  const { reply } = state.getState();
  expect([reply?.text, reply && wholeReply(reply)]).toEqual(["雨停了。", written]);
});
