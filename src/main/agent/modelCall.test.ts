import { expect, test } from "vitest";
import { GATEWAY_CHANNEL_ID } from "../../shared/channels.ts";
import type { PipelineKind } from "../../shared/types/pipeline.ts";
import { getSettingsSync, setSettings } from "../services/settings/settings.ts";
import { chapterOf, reloadChapter, startTestBed, storeProject, volumeOf } from "./testBed.ts";

const OLD = "旧".repeat(60);
const NEW = "新".repeat(60);
const NOTE = "模型的回复达到了单次输出上限，结尾不完整；可到「设置」调高 maxTokens 后重试。";
const POOR = '{"score":50,"dimensions":[{"name":"节奏","score":50}]}';

test.each<[PipelineKind, string, string, string]>([
  ["chapter-draft", NEW, `「标题a」成稿 60 字，已保存为草稿。${NOTE}`, NEW],
  ["idea-expand", NEW, `灵感扩写完成（未修改项目数据）。${NOTE}`, OLD],
  ["summary", '{"summary":"雨', `摘要解析失败，请重试。${NOTE}`, OLD],
  ["chapter-review", NEW, "重生成稿没有写完，已保留原稿。", OLD],
])("the result of %s says that the reply is cut off", async (kind, cutOff, message, content) => {
  const replies = kind === "chapter-review" ? [POOR] : [];
  const { run } = await startTestBed(() => replies.shift() ?? { cutOff });
  const volumes = [volumeOf("v", [chapterOf("a", { content: OLD })])];
  const project = await storeProject("novel", { volumes });
  const { result } = await run({ kind, projectId: project.id, targetId: "a" });
  expect(result.message).toContain(message);
  expect(reloadChapter(project, "a").content).toBe(content);
});

test("a server that ends a reply too early is not taken for the limit", async () => {
  const { run } = await startTestBed(() => ({ begun: NEW, ends: true }));
  const { id: projectId } = await storeProject("novel");
  const { result } = await run({ kind: "idea-expand", projectId });
  expect(result.message).toContain("模型的服务器没有发完回复就结束了，结尾不完整；请重试。");
});

test("a default channel without a key gives way to the one that the screens show", async () => {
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
});
