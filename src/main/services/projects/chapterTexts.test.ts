import { readFileSync, writeFileSync } from "node:fs";
import { expect, test } from "vitest";
import { startTestCore } from "../../testing/testCore.ts";

test("text typed into a chapter that was taken out meanwhile brings it back", async () => {
  const core = await startTestCore();
  const init = { kind: "novel", title: "潮信", premise: "", target: {} } as const;
  const { id, volumes } = await core.invoke("projects.create", init);
  const [volume] = volumes;
  const [first, ...others] = volume?.chapters ?? [];
  if (!volume || !first) throw new Error("no chapter");
  await core.invoke("projects.update", id, { volumes: [{ ...volume, chapters: others }] });

  const typed = { chapterId: first.id, text: "一 句", over: "", volumeId: "gone", title: "第1章" };
  const saved = await core.invoke("projects.saveText", id, typed);
  expect(saved).toMatchObject({ content: "一 句", wordCount: 2, keptTexts: [] });
  expect((await core.invoke("projects.get", id))?.updatedAt).toBe(saved.updatedAt);
  await core.invoke("projects.saveText", id, { ...typed, chapterId: "other", title: "雨夜" });
  const stored = await core.invoke("projects.get", id);
  const chapters = stored?.volumes[0]?.chapters ?? [];
  expect(chapters.map(({ order, title, content }) => [order, title, content])).toEqual([
    [2, "第2章", ""],
    [3, "第3章", ""],
    [4, "第4章", "一 句"],
    [5, "雨夜", "一 句"],
  ]);
  await expect(core.invoke("projects.dropKeptText", id, "none", "")).rejects.toThrow("章节不存在");
});

test("a text put into a chapter can be undone, be it ever so like the old one", async () => {
  const core = await startTestCore();
  const init = { kind: "novel", title: "潮信", premise: "", target: {} } as const;
  const { id, volumes } = await core.invoke("projects.create", init);
  const chapterId = volumes[0]?.chapters[0]?.id ?? "";
  const put = (text: string, isDraft?: boolean) =>
    core.invoke("projects.putText", id, { chapterId, text, isDraft });
  const chapter = async () => (await core.invoke("projects.get", id))?.volumes[0]?.chapters[0];

  expect(await put("雨停了。")).toBeNull();
  expect((await chapter())?.status).toBe("idea");
  const keptId = await put("夜里，雨停了。", true);
  expect(await chapter()).toMatchObject({ status: "drafted", wordCount: 7 });
  expect(await put("夜里，雨停了。")).toBeNull();

  await core.invoke("projects.takeKeptText", id, chapterId, keptId ?? "");
  expect(await chapter()).toMatchObject({
    content: "雨停了。",
    keptTexts: [{ text: "夜里，雨停了。" }],
  });
  await expect(
    core.invoke("projects.putText", id, { chapterId: "gone", text: "" }),
  ).rejects.toThrow("章节不存在");
});

test("what another program wrote into the open chapter is kept beside the text typed over it", async () => {
  const core = await startTestCore();
  const init = { kind: "novel", title: "潮信", premise: "", target: {} } as const;
  const { id, volumes } = await core.invoke("projects.create", init);
  const chapterId = volumes[0]?.chapters[0]?.id ?? "";
  const save = (text: string, over: string) =>
    core.invoke("projects.saveText", id, { chapterId, text, over, volumeId: "", title: "" });
  await save("守灯人推开窗。", "");
  const path = core.path("projects", `${id}.json`);
  writeFileSync(path, readFileSync(path, "utf8").replace("推开窗", "关上了窗"));

  const saved = await save("守灯人推开窗。海雾涌进来。", "守灯人推开窗。");
  expect(saved).toMatchObject({
    content: "守灯人推开窗。海雾涌进来。",
    keptTexts: [{ text: "守灯人关上了窗。", reason: "replaced" }],
  });
});
