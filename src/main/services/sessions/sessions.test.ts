import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import type { ChatMessage, Session } from "../../../shared/types/session.ts";
import { newDataRoot, startTestCore } from "../../testing/testCore.ts";
import { appendMessage, getSession, updateSessionStatus } from "./sessions.ts";

function message(role: ChatMessage["role"], content: string): ChatMessage {
  return { id: "m", role, content, createdAt: "2026-01-01T00:00:00.000Z" };
}

afterEach(() => {
  vi.useRealTimers();
});

test("a session without a title is a new one", async () => {
  const core = await startTestCore();
  const blank = { title: "新会话", projectId: null, status: "idle", messages: [] };
  expect(await core.invoke("sessions.create")).toMatchObject(blank);
  expect(await core.invoke("sessions.create", { title: " \u3000" })).toMatchObject(blank);
  expect(await core.invoke("sessions.create", { title: " 夜谈 " })).toMatchObject({
    title: "夜谈",
  });
});

test.each([
  ["新会话", "第一行\n\n第二行", "第一行 第二行"],
  [
    "新会话",
    "一二三四五六七八九十一二三四五六七八九十一二三四五六",
    "一二三四五六七八九十一二三四五六七八九十一二三四",
  ],
  ["新会话", `  ${"一".repeat(21)}  尾`, ` ${"一".repeat(21)} `],
  ["新会话", "请看\n\n【附件：大纲.md】\n# 大纲", "请看"],
  ["自己的名字", "你好", "自己的名字"],
])("the title %s takes %j as %j", async (title, content, expected) => {
  const core = await startTestCore();
  const { id } = await core.invoke("sessions.create", { title });
  expect((await appendMessage(id, message("assistant", "欢迎"))).title).toBe(title);
  expect((await appendMessage(id, message("user", content))).title).toBe(expected);
  expect((await appendMessage(id, message("user", "再来"))).title).toBe(expected);
});

test("records handed out are copies", async () => {
  const core = await startTestCore();
  const { id } = await core.invoke("sessions.create");
  const before = (await getSession(id)) as Session;
  const sent = message("user", "你好");
  await appendMessage(id, sent);
  expect(before.messages).toEqual([]);

  sent.content = "改了";
  (await getSession(id))?.messages.pop();
  expect((await getSession(id))?.messages).toMatchObject([{ content: "你好" }]);
});

test("a session removed under a running reply comes back with the reply alone", async () => {
  const core = await startTestCore();
  const { id } = await core.invoke("sessions.create", { title: "夜谈", projectId: "p" });
  await core.invoke("sessions.remove", id);
  await updateSessionStatus(id, "idle");
  expect(await core.invoke("sessions.get", id)).toBeNull();
  await appendMessage(id, message("user", "答复"));
  const restored = { id, title: "新会话", projectId: null, messages: [{ content: "答复" }] };
  expect(await core.invoke("sessions.list")).toMatchObject([restored]);
});

test("sessions are listed by their last change, which a status isn't", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const core = await startTestCore();
  const first = await core.invoke("sessions.create", { title: "一" });
  const second = await core.invoke("sessions.create", { title: "二" });
  const titles = async () => (await core.invoke("sessions.list")).map(({ title }) => title);
  expect(await titles()).toEqual(["二", "一"]);
  vi.advanceTimersByTime(1);
  await updateSessionStatus(first.id, "thinking");
  expect(await titles()).toEqual(["二", "一"]);
  expect(await core.invoke("sessions.rename", first.id, "  ")).toMatchObject({ title: "一" });
  expect(await titles()).toEqual(["一", "二"]);
  vi.advanceTimersByTime(1);
  expect(await core.invoke("sessions.setProject", second.id, "p")).toMatchObject({
    projectId: "p",
  });
  expect(await titles()).toEqual(["二", "一"]);

  await expect(core.invoke("sessions.rename", "none", "x")).rejects.toThrow("会话不存在");
  await expect(core.invoke("sessions.setProject", "none", null)).rejects.toThrow("会话不存在");
});

test("lists show after a restart what the file holds, whoever has written it", async () => {
  const core = await startTestCore();
  const { userDataDir } = core.platform;
  await core.invoke("sessions.create", { title: "一" });
  await appendMessage(
    (await core.invoke("sessions.create", { title: "二" })).id,
    message("user", "你好"),
  );
  const briefs = await core.invoke("sessions.briefs");
  expect(briefs).toMatchObject([{ title: "二", messageCount: 1 }, { title: "一" }]);
  await core.quit();

  const next = await startTestCore(userDataDir);
  expect(await next.invoke("sessions.briefs")).toEqual(briefs);
  await next.invoke("sessions.list");
  await next.quit();
  writeFileSync(core.path("data", "sessions.json"), '[{"id":"a","title":"三"}]');
  const last = await startTestCore(userDataDir);
  expect(await last.invoke("sessions.briefs")).toMatchObject([{ title: "三" }]);
});

test("the data folder deleted during a run comes back with every session", async () => {
  const core = await startTestCore();
  await core.invoke("sessions.create", { title: "一" });
  rmSync(core.path("data"), { recursive: true });
  await core.invoke("sessions.create", { title: "二" });
  expect(core.readJson("data", "sessions.json")).toMatchObject([{ title: "二" }, { title: "一" }]);
});

test.each(['[{"id":"a"', '{"id":"a"}'])("unreadable sessions are set aside: %s", async (text) => {
  const root = newDataRoot();
  mkdirSync(join(root, "data"));
  const file = join(root, "data", "sessions.json");
  writeFileSync(file, text);
  const core = await startTestCore(root);
  expect(await core.invoke("sessions.list")).toEqual([]);
  await core.invoke("sessions.create", { title: "一" });
  await core.quit();
  expect(core.readJson("data", "sessions.json")).toMatchObject([{ title: "一" }]);
  expect(readFileSync(`${file}.damaged`, "utf8")).toBe(text);
});

test("a file edited by hand may lack fields and hold what is no message", async () => {
  const root = newDataRoot();
  mkdirSync(join(root, "data"));
  const said = message("user", "你好");
  const stored = [null, { id: "a", messages: [null, said, { role: "assistant" }] }, { title: 5 }];
  writeFileSync(join(root, "data", "sessions.json"), JSON.stringify(stored));
  const core = await startTestCore(root);
  const id = expect.stringMatching(/./);
  const blank = { title: "新会话", projectId: null, createdAt: "", updatedAt: "", status: "idle" };
  expect(await core.invoke("sessions.list")).toEqual([
    {
      ...blank,
      id: "a",
      createdAt: said.createdAt,
      updatedAt: said.createdAt,
      messages: [
        said,
        { id, role: "assistant", content: "", createdAt: expect.stringMatching(/Z$/) },
      ],
    },
    { ...blank, id, title: "5", messages: [] },
  ]);
});
