import { expect, test } from "vitest";
import { GATEWAY_CHANNEL_ID } from "../../shared/channels.ts";
import type { PipelineKind } from "../../shared/types/pipeline.ts";
import { isUnfinished } from "../../shared/work/brokenOff.ts";
import { withKeptBack } from "../../shared/work/keptTexts.ts";
import { getSettingsSync, setSettings } from "../services/settings/settings.ts";
import { chapterOf, reloadChapter, startTestBed, storeProject, volumeOf } from "./testBed.ts";

const OLD = "旧".repeat(60);
const NEW = "新".repeat(60);
const NOTE =
  "模型的回复达到了单次输出上限，结尾不完整；可到「设置 → AI 对话」调高 maxTokens 后重试。";
const POOR = '{"score":50,"dimensions":[{"name":"节奏","score":50}]}';

test.each<[PipelineKind, string, string, string]>([
  ["chapter-draft", NEW, `「标题a」成稿 60 字，已保存为草稿。${NOTE}`, NEW],
  ["idea-expand", NEW, `灵感扩写完成（未修改项目数据）。${NOTE}`, OLD],
  ["summary", '{"summary":"雨', `摘要解析失败，请重试。${NOTE}`, OLD],
  ["chapter-review", NEW, `建议人工介入打磨。${NOTE}`, OLD],
])("the result of %s says that the reply is cut off", async (kind, cutOff, message, content) => {
  const replies = kind === "chapter-review" ? [POOR] : [];
  const { run } = await startTestBed(() => replies.shift() ?? { cutOff });
  const volumes = [volumeOf("v", [chapterOf("a", { content: OLD })])];
  const project = await storeProject("novel", { volumes });
  const { result } = await run({ kind, projectId: project.id, targetId: "a" });
  expect(result.message).toContain(message);
  expect(reloadChapter(project, "a").content).toBe(content);
});

test("what the model refuses to finish leaves an earlier text, and isn't asked for again", async () => {
  const chapters = [
    JSON.stringify({ chapters: [{ title: "雨夜", synopsis: "钟响" }] }).slice(0, -1),
  ];
  const { run, asked } = await startTestBed(() => ({
    cutOff: chapters.shift() ?? NEW,
    reason: "content_filter",
  }));
  const volumes = [
    volumeOf("plan", [chapterOf("p", { synopsis: "" })]),
    volumeOf("v", [chapterOf("a", { content: OLD, status: "final" }), chapterOf("b")]),
  ];
  const project = await storeProject("novel", { volumes });
  const ask = async (kind: PipelineKind, targetId: string) => {
    const { result } = await run({ kind, projectId: project.id, targetId, overwrite: true });
    expect(result.message).toContain("模型拒绝写下去（content_filter），可以换个说法再试。");
    return result.shortfall;
  };
  await ask("volume-outline", "plan");
  expect(asked).toHaveLength(1);
  expect(reloadChapter(project, "p").title).toBe("雨夜");

  await ask("chapter-draft", "a");
  const chapter = reloadChapter(project, "a");
  const keptTexts = [{ text: NEW, reason: "waiting" }];
  expect(chapter).toMatchObject({ content: OLD, status: "final", keptTexts });
  expect(
    [chapter, withKeptBack(chapter, chapter.keptTexts?.[0]?.id ?? "")].map(isUnfinished),
  ).toEqual([false, true]);
  expect(await ask("chapter-draft", "b")).toContain("没有写完：");
  expect(reloadChapter(project, "b").content).toBe(NEW);
});

test("a model that says no writes no chapter", async () => {
  const refusal = `抱歉，我无法生成此类内容。${"作为语言模型，我要遵守内容政策。".repeat(4)}`;
  const { run } = await startTestBed(() => refusal);
  const chapter = chapterOf("a", { content: OLD });
  const project = await storeProject("novel", { volumes: [volumeOf("v", [chapter])] });
  const { result } = await run({ kind: "chapter-draft", projectId: project.id, targetId: "a" });
  expect(result).toMatchObject({ ok: false, message: expect.stringContaining("换个说法") });
  expect(reloadChapter(project, "a")).toEqual(chapter);
});

test("where the server sets the limit, nobody advises a higher one", async () => {
  const answers = [{ status: 400, body: "max_tokens: at most 2048" }, { cutOff: NEW }];
  const { run } = await startTestBed(() => answers.shift());
  const { id: projectId } = await storeProject("novel");
  const { result } = await run({ kind: "idea-expand", projectId });
  expect(result.message).toMatch(/单次输出上限，结尾不完整；可更换模型后重试。$/);
});

test("a server that ends a reply too early is not taken for the limit", async () => {
  const { run } = await startTestBed(() => ({ begun: NEW, ends: true }));
  const { id: projectId } = await storeProject("novel");
  const { result } = await run({ kind: "idea-expand", projectId });
  expect(result.message).toContain("模型的服务器没有发完回复就结束了，结尾不完整；请重试。");
});

test("a default channel that can't answer gives way to the one that the screens show, or to none", async () => {
  const { run, asked } = await startTestBed();
  const [mock] = getSettingsSync().providers;
  if (!mock) throw new Error("no channel");
  const keyless = { ...mock, id: GATEWAY_CHANNEL_ID, apiKey: "", models: ["deepseek-chat"] };
  setSettings({
    providers: [keyless, mock],
    activeProviderId: GATEWAY_CHANNEL_ID,
    activeModel: "deepseek-chat",
  });
  const { id: projectId } = await storeProject("novel");
  const { result } = await run({ kind: "idea-expand", projectId });
  expect([result.ok, asked[0]?.body.model]).toEqual([true, "mock-model"]);

  setSettings({ providers: [{ ...mock, enabled: false }], activeProviderId: mock.id });
  const { result: refused } = await run({ kind: "idea-expand", projectId });
  expect([refused.message, asked.length]).toEqual([expect.stringContaining("已停用"), 1]);
});
