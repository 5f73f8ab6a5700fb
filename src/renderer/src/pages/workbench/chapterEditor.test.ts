import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Chapter, Project, TypedText } from "../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { mapChapters } from "../../stores/projects/volumes.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { useChapterEditor } from "./chapterEditor.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

/** The core's copy. */
let stored: Project;
const editor = useChapterEditor.getState;
const { loadDetail } = useProjects.getState();
const storedText = (id: string) =>
  stored.volumes.flatMap(({ chapters }) => chapters).find((chapter) => chapter.id === id)?.content;
const store = (change: (chapter: Chapter) => Chapter | null) => {
  stored = { ...stored, volumes: mapChapters(stored.volumes, change) };
};
const storeText = (id: string, content: string) => {
  store((chapter) => (chapter.id === id ? { ...chapter, content } : chapter));
  const findings = { textId: "", summary: "", review: null };
  return { content, wordCount: content.length, keptTexts: [], ...findings, updatedAt: "now" };
};
const saves = () => calls.filter(([name]) => name === "projects.saveText");
const toasts = () => useUi.getState().toasts.map(({ text }) => text);

const core = {
  "projects.get": () => structuredClone(stored),
  "projects.saveText": (_: string, { chapterId, text }: TypedText) => storeText(chapterId, text),
};

beforeEach(async () => {
  vi.useFakeTimers();
  const chapters = [
    { id: "a", title: "第1章", order: 1, content: "甲" },
    { id: "b", title: "第2章", order: 2, content: "乙" },
  ];
  stored = { id: "p", volumes: [{ id: "v", chapters }] } as Project;
  script(core);
  useProjects.setState({ details: {} });
  useUi.setState({ toasts: [] });
  editor().leave();
  await loadDetail("p", true);
  editor().enter("p");
  editor().open("a");
  calls.length = 0;
});
afterEach(() => {
  vi.useRealTimers();
});

test("typed text is saved after a pause, and every ten seconds without one, in silence", async () => {
  editor().type("甲一");
  await vi.advanceTimersByTimeAsync(1900);
  expect(saves()).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  const typed = { chapterId: "a", text: "甲一", over: "甲", volumeId: "v", title: "第1章" };
  expect(calls).toEqual([["projects.saveText", "p", typed]]);
  expect(editor()).toMatchObject({ dirty: false, lastSaved: expect.any(String) });
  expect(useProjects.getState().details.p).toMatchObject({
    updatedAt: "now",
    volumes: [{ chapters: [{ content: "甲一" }, {}] }],
  });

  for (let second = 1; second <= 21; second += 1) {
    editor().type(`甲一${"二".repeat(second)}`);
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(saves()).toHaveLength(3);
  editor().type("贴进来的一页。".repeat(40));
  await vi.advanceTimersByTimeAsync(10);
  expect(saves()).toHaveLength(4);
  editor().type("换上的另一页。".repeat(40));
  await vi.advanceTimersByTimeAsync(10);
  expect(saves()).toHaveLength(5);
  expect(toasts()).toEqual([]);
});

test("what is typed is stored before another chapter opens, and the last click counts", async () => {
  editor().type("甲一");
  const select = async (id: string) => (await editor().settle()) && editor().open(id);
  const selecting = Promise.all([select("b"), select("a"), select("b")]);
  // The keys are still the old chapter's.
  editor().type("甲一二");
  await selecting;
  expect(storedText("a")).toBe("甲一二");
  expect(saves()).toHaveLength(2);
  expect(editor()).toMatchObject({ selectedId: "b", draft: "乙", dirty: false });

  editor().type("乙一");
  const away = select("a");
  // The creator comes back to the open one before it is stored.
  editor().open("b");
  await away;
  expect(editor().selectedId).toBe("b");
});

test("a failed save keeps the chapter open with its text, and is tried again", async () => {
  script({ ...core, "projects.saveText": () => Promise.reject(new Error("磁盘已满")) });
  editor().type("甲一");
  expect(await editor().save()).toBe(false);
  expect(editor()).toMatchObject({ draft: "甲一", dirty: true, saving: false, saveFailed: true });
  expect(await editor().settle()).toBe(false);
  expect(toasts()).toEqual(["磁盘已满", "这一章还没有保存，先留在这里。"]);

  script(core);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(storedText("a")).toBe("甲一");
  expect(editor()).toMatchObject({ dirty: false, saveFailed: false });
});

test("nobody has to stay with a work that is gone: its text waits until the work is back", async () => {
  const written = vi.fn();
  script({
    ...core,
    "projects.saveText": () => Promise.reject(new Error(PROJECT_MISSING)),
    "typed.keep": written,
  });
  editor().type("甲一");
  expect(await editor().settle()).toBe(true);
  editor().leave();
  await vi.advanceTimersByTimeAsync(1000);
  expect(written).toHaveBeenLastCalledWith(
    expect.stringMatching("^chapters/p/a/"),
    expect.objectContaining({ text: "甲一" }),
  );
});

test("it is saved only when the text on the screen is", async () => {
  const answer = later<ReturnType<typeof storeText>>();
  script({ ...core, "projects.saveText": () => answer.promise });
  editor().type("甲一");
  const save = editor().save();
  await vi.waitFor(() => expect(saves()).toHaveLength(1));
  editor().type("甲一二");
  answer.give(storeText("a", "甲一"));
  expect(await save).toBe(true);
  expect(editor()).toMatchObject({ draft: "甲一二", dirty: true, over: "甲一" });
  expect(toasts()).toEqual(["章节已保存"]);

  script(core);
  await vi.advanceTimersByTimeAsync(2000);
  expect(storedText("a")).toBe("甲一二");
});

test("a new text comes to the screen unless something is typed there", async () => {
  storeText("a", "新稿");
  await loadDetail("p", true);
  expect(editor()).toMatchObject({ draft: "新稿", dirty: false });

  editor().type("新稿一");
  storeText("a", "又一稿");
  await loadDetail("p", true);
  expect(editor()).toMatchObject({ draft: "新稿一", dirty: true });
  await editor().flush();
  // The core learns which text the creator had before them.
  expect(saves()[0]?.[2]).toMatchObject({ text: "新稿一", over: "新稿" });
});

test("the kept text is taken back in the core, after what is typed was saved", async () => {
  const keptTexts = [{ id: "k", text: "旧稿" }] as NonNullable<Chapter["keptTexts"]>;
  store((chapter) => ({ ...chapter, keptTexts }));
  await loadDetail("p", true);
  script({
    ...core,
    "projects.saveText": (_, { chapterId, text }) => ({ ...storeText(chapterId, text), keptTexts }),
    "projects.takeKeptText": (_, chapterId) => storeText(chapterId, "旧稿"),
  });
  editor().type("甲一");
  const taken = editor().takeBack();
  expect(editor().takesKeys).toBe(false);
  await taken;
  expect(editor().takesKeys).toBe(true);
  expect(calls.map(([name]) => name)).toEqual(["projects.saveText", "projects.takeKeptText"]);
  expect(editor()).toMatchObject({ draft: "旧稿", dirty: false, chapter: { keptTexts: [] } });
});

test("a chapter taken out under typed text comes back with it, but not in a deleted work", async () => {
  editor().type("甲一");
  const taken = stored;
  store((chapter) => (chapter.id === "a" ? null : chapter));
  await loadDetail("p", true);
  expect(editor()).toMatchObject({ draft: "甲一", dirty: true });
  script({
    ...core,
    "projects.saveText": (_, { text }) => {
      stored = taken;
      return storeText("a", text);
    },
  });
  await vi.advanceTimersByTimeAsync(2000);
  expect(editor()).toMatchObject({ draft: "甲一", dirty: false, chapter: { id: "a" } });
  expect(toasts()).toEqual(["这一章已被移出作品，你写的正文放回了本卷末尾。"]);

  editor().type("甲一二");
  useProjects.setState({ details: {} });
  expect(editor()).toMatchObject({ chapter: null, dirty: false });
});

test("a text that was put back stays on the screen while its chapter is read again", async () => {
  const taken = stored;
  editor().type("甲一");
  store((chapter) => (chapter.id === "a" ? null : chapter));
  await loadDetail("p", true);
  const answer = later<Project>();
  script({
    ...core,
    "projects.get": () => answer.promise,
    "projects.saveText": (_, { text }) => {
      stored = taken;
      return storeText("a", text);
    },
  });
  const shown: string[] = [];
  const stop = useChapterEditor.subscribe(({ chapter, draft }) => shown.push(chapter ? draft : ""));
  await vi.advanceTimersByTimeAsync(2000);
  editor().type("甲一二");
  answer.give(stored);
  await vi.advanceTimersByTimeAsync(0);
  stop();
  expect(shown).not.toContain("");
  expect(editor()).toMatchObject({ draft: "甲一二", dirty: true, over: "甲一" });
});

test("a page that goes sends what is typed at once, past a save that runs", () => {
  editor().type("最后一句");
  void editor().save();
  editor().type("最后一句话");
  void editor().flush();
  expect(calls.at(-1)?.[2]).toMatchObject({ text: "最后一句话" });
  const sentSoFar = calls.length;
  editor().open(null);
  void editor().flush();
  expect(calls).toHaveLength(sentSoFar);
});
