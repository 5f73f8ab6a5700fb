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
  const stored = await core.invoke("projects.get", id);
  expect(stored?.updatedAt).toBe(saved.updatedAt);
  expect(stored?.volumes[0]?.chapters.map(({ title, content }) => [title, content])).toEqual([
    ["第2章", ""],
    ["第3章", ""],
    ["第1章", "一 句"],
  ]);
  await expect(core.invoke("projects.dropKeptText", id, "none", "")).rejects.toThrow("章节不存在");
});
