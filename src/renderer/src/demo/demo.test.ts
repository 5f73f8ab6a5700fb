import { beforeEach, expect, test, vi } from "vitest";
import type { PushEvents } from "../../../shared/contract.ts";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { polished } from "./studios/polished.ts";

const stored = new Map<string, string>();
const opened: string[] = [];
let page = new EventTarget();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
});
vi.stubGlobal("document", { hidden: false });
vi.stubGlobal("window", { open: (address: string) => void opened.push(address) });
vi.stubGlobal("addEventListener", (type: string, listener: () => void) =>
  page.addEventListener(type, listener),
);
vi.stubGlobal("dispatchEvent", (event: Event) => page.dispatchEvent(event));

/** The page as it is after it was loaded: its memory is empty, what it stored is there. */
async function loadPage() {
  vi.resetModules();
  page = new EventTarget();
  const { createMockApi } = await import("./createMockApi.ts");
  return createMockApi();
}

beforeEach(() => {
  stored.clear();
  opened.length = 0;
  // Nobody waits for a demo's delays.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const timer = setInterval(() => void vi.advanceTimersByTimeAsync(2000), 1);
  return () => {
    clearInterval(timer);
    vi.useRealTimers();
  };
});

test("keys work until the page is loaded again and are never stored", async () => {
  const channel: ProviderConfig = {
    ...{ id: "own", label: "自建", baseUrl: "https://llm.example/v1", apiKey: "sk-secret-own" },
    ...{ models: ["m1"], enabled: true, isCustom: true },
  };
  const api = await loadPage();
  await api.settings.set({ providers: [channel], capcutApiKey: "secret-capcut", theme: "light" });
  await api.account.login({ username: " 林间 ", password: "secret-password" });
  await api.account.apiKeySet({ apiKey: " sk-secret-gateway-0001 " });
  const bound = await api.settings.get();
  expect(bound.providers.map(({ apiKey }) => apiKey)).toEqual([
    "sk-secret-own",
    "sk-secret-gateway-0001",
  ]);
  expect(bound.capcutApiKey).toBe("secret-capcut");
  expect(await api.account.status()).toMatchObject({ apiKeyMasked: "sk-secr***0001" });
  expect([...stored.values()].join()).not.toContain("secret");
  expect(JSON.parse(stored.get("tm.settings:get") ?? "")).toMatchObject({ theme: "light" });

  const reloaded = await loadPage();
  const { loggedIn, apiKeyBound, user } = await reloaded.account.status();
  expect([loggedIn, apiKeyBound, user?.username]).toEqual([true, false, "林间"]);
});

test("only web addresses open", async () => {
  const api = await loadPage();
  for (const address of ["javascript:alert(1)", "file:///etc/passwd", "https://inkwren.example/a"])
    await api.app.openExternal(address);
  expect(opened).toEqual(["https://inkwren.example/a"]);
});

test("what it can't keep is refused", async () => {
  const { mcp, doubao } = await loadPage();
  const connector = { name: "笔记", command: "npx" } as never;
  await expect(mcp.add(connector)).rejects.toThrow("不支持");
  await expect(mcp.installMarket(connector)).rejects.toThrow("不支持");
  await expect(doubao.addAccount({ name: "一号", cookie: "c" })).rejects.toThrow("不支持");
});

test("what waits when the page goes is done at once, and waits again when it returns", async () => {
  const api = await loadPage();
  void api.projects.update("proj-xuantian", { premise: "最后一笔" });
  page.dispatchEvent(new Event("pagehide"));
  await Promise.resolve();
  expect(stored.get("tm.projects:list")).toContain("最后一笔");
  page.dispatchEvent(new Event("pageshow"));
  void api.projects.update("proj-xuantian", { premise: "再来" });
  expect(vi.getTimerCount()).toBe(1);
});

test("lists are seeded when they are missing or broken, not when they are empty", async () => {
  const api = await loadPage();
  expect(stored.size).toBe(0);
  const titles = async () => (await api.projects.list()).map(({ title }) => title);
  expect(await titles()).toEqual(["玄天觉醒", "逆袭之巅"]);
  expect(await api.projects.list()).toMatchObject([
    { chapterCount: 3, wordCount: 486, openEntryCount: 2 },
    { chapterCount: 2, wordCount: 1180, openEntryCount: 1 },
  ]);
  for (const id of ["proj-xuantian", "proj-niwang"]) await api.projects.remove(id);
  expect(await titles()).toEqual([]);
  stored.set("tm.projects:list", "{");
  expect(await titles()).toHaveLength(2);
});

test("a change made from an old state is refused, and replaced text can be taken back", async () => {
  const api = await loadPage();
  const id = "proj-xuantian";
  const readAt = (await api.projects.get(id))?.updatedAt ?? "";
  const edit = (premise: string) => api.projects.edit(id, { readAt, fields: { premise } });
  expect(await edit("甲")).toMatchObject({ premise: "甲" });
  expect(await edit("乙")).toBeNull();
  expect(await api.projects.update(id, { title: undefined }, { quiet: true })).toBeNull();
  expect(await api.projects.get(id)).toMatchObject({ premise: "甲", title: "玄天觉醒" });

  const keptId = await api.projects.putText(id, { chapterId: "chap-2", text: "新的一章。" });
  const back = await api.projects.takeKeptText(id, "chap-2", keptId ?? "");
  expect(back).toMatchObject({ wordCount: 339, keptTexts: [{ text: "新的一章。" }] });
  await expect(api.projects.updateChapter(id, "none", {})).rejects.toThrow("章节不存在");
});

test.each<[PipelineKind, string, string, boolean]>([
  ["outline", "", "大纲已生成，章节骨架已写回。", true],
  ["characters", "", "角色卡已更新（共 3 张）。", true],
  ["chapter-draft", "chap-3", "本章正文已生成（约 296 字）。", true],
  ["chapter-review", "vol-1", "未找到目标章节", false],
  ["scene-shots", "chap-2", "镜头表已写回本集（含英文生图提示词）。", true],
  ["idea-expand", "", "灵感扩写完成。", true],
])("a run of %s on %j ends with its result", async (kind, targetId, message, ok) => {
  const api = await loadPage();
  const events: PushEvents["pipelineEvent"][] = [];
  api.on.pipelineEvent((event) => events.push(event));
  const before = JSON.stringify(await api.projects.get("proj-xuantian"));
  const { requestId } = await api.pipeline.run({ kind, projectId: "proj-xuantian", targetId });
  await vi.waitUntil(() => events.at(-1)?.stage === "done");
  expect(events.map(({ progress }) => progress)).toEqual([
    8,
    38,
    72,
    kind === "chapter-draft" ? 90 : 92,
    100,
  ]);
  expect(events.at(-1)).toMatchObject({ requestId, sessionId: "", result: { kind, ok, message } });
  const isChanged = JSON.stringify(await api.projects.get("proj-xuantian")) !== before;
  expect(isChanged).toBe(ok);
  expect(await api.pipeline.cancel(requestId)).toBe(false);
});

test("a run writes of the work's own people, and says that it is a sample", async () => {
  const api = await loadPage();
  const tailor = { kind: "short_drama", title: "裁缝铺", premise: "", target: {} } as const;
  const { id: projectId, volumes } = await api.projects.create(tailor);
  const write = async (characters: object[]) => {
    await api.projects.update(projectId, { characters } as never);
    const isDone = new Promise<void>((resolve) => {
      api.on.pipelineEvent(({ stage }) => stage === "done" && resolve());
    });
    const targetId = volumes[0]?.chapters[0]?.id;
    await api.pipeline.run({ kind: "chapter-draft", projectId, targetId });
    await isDone;
    return (await api.projects.get(projectId))?.volumes[0]?.chapters[0]?.content.split("\n\n", 3);
  };
  expect(await write([])).toEqual([
    expect.stringMatching(/示例正文.*《裁缝铺》/),
    expect.stringMatching(/^天还没亮，主角就醒了/),
    expect.anything(),
  ]);
  const cast = [{ name: "阿蛮" }, { name: "许三针", role: "protagonist" }];
  expect((await write(cast))?.[1]).toMatch(/^天还没亮，许三针就醒了/);
});

test.each([
  ["他非常非常的紧张，也很非常累。", "他很紧张，也很累。"],
  ["似乎是累了，仿佛像梦。", "像是累了，像梦。"],
  ["非常规的手法，非常的手段，再好也没有的人", "非常规的手法，非常的手段，再好也没有的人"],
])("%s is polished without a word said twice", (text, shorter) => {
  expect(polished(text)).toBe(shorter);
});

test("a reply comes in pieces that make the stored message", async () => {
  const api = await loadPage();
  const done = vi.fn();
  let text = "";
  api.on.chatDelta(({ delta }) => {
    text += delta;
  });
  api.on.chatDone(done);
  const sessionId = "sess-dagang";
  expect(await api.sessions.chat({ sessionId, content: "/灵感引擎 雨夜" })).toEqual({ ok: true });
  await vi.waitUntil(() => done.mock.calls.length > 0);
  expect(text).toContain("### 已调用技能 `灵感引擎`\n\n> 当前会话已绑定作品《玄天觉醒》");
  const session = await api.sessions.get(sessionId);
  expect(session).toMatchObject({ status: "idle" });
  expect(session?.messages.at(-1)?.content).toBe(text);
  expect(await api.sessions.chat({ sessionId: "none", content: "" })).toMatchObject({ ok: false });

  expect(await api.sessions.stopReply(sessionId, "")).toBe(false);
  text = "";
  const isStopped = new Promise((resolve) => {
    api.on.chatDelta(({ replyTo }) => resolve(api.sessions.stopReply(sessionId, replyTo)));
  });
  await api.sessions.chat({ sessionId, content: "大纲" });
  expect(await isStopped).toBe(true);
  await vi.waitUntil(() => done.mock.calls.length > 1);
  const stopped = (await api.sessions.get(sessionId))?.messages.at(-1);
  expect(stopped).toMatchObject({ content: text, error: "已停止生成。", stopped: true });
});

test("the market finds, installs once and lets go", async () => {
  const api = await loadPage();
  const { hits } = await api.skills.marketSearch({ keyword: "写作" });
  expect(hits.map(({ fullName }) => fullName.split("/")[1])).toEqual(
    "drama-factory fanqie-writing idea-engine script-doctor worldbuilder lyric-poet".split(" "),
  );
  const install = () => api.skills.marketInstall({ slug: "idea-engine" });
  expect([(await install()).ok, (await install()).ok]).toEqual([true, false]);
  const left = await api.skills.uninstall("@pro/idea-engine");
  expect(left).toHaveLength(5);
  expect((await install()).message).toBe("「灵感引擎」已安装，请勿重复安装。");
});
