import { beforeEach, expect, test, vi } from "vitest";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { mapChapters } from "../../stores/projects/volumes.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { useChapterEditor } from "./chapterEditor.ts";
import type { TextChoice } from "./chapterText.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

/** The core's copy. */
let stored: Project;
const editor = useChapterEditor.getState;
const { loadDetail } = useProjects.getState();
const storedText = (id: string) =>
  stored.volumes.flatMap(({ chapters }) => chapters).find((chapter) => chapter.id === id)?.content;
const store = (change: (chapter: Chapter) => Chapter | null) => {
  stored = { ...stored, volumes: mapChapters(stored.volumes, change) };
  return stored;
};
const storeText = (id: string, content: string) =>
  store((chapter) => (chapter.id === id ? { ...chapter, content } : chapter));

async function choose(choice: TextChoice | null): Promise<void> {
  await vi.waitFor(() => expect(editor().choose).not.toBeNull());
  expect(editor().rift).toBe("changed");
  editor().choose?.(choice);
}

const core = {
  "projects.get": () => structuredClone(stored),
  "projects.update": (_id: string, fields: Partial<Project>) => {
    stored = { ...stored, ...structuredClone(fields) };
    return structuredClone(stored);
  },
  "projects.updateChapter": (_id: string, chapterId: string, fields: Partial<Chapter>) =>
    structuredClone(
      store((chapter) => (chapter.id === chapterId ? { ...chapter, ...fields } : chapter)),
    ),
};

beforeEach(async () => {
  stored = {
    id: "p",
    volumes: [
      {
        id: "v",
        chapters: [
          { id: "a", content: "甲" },
          { id: "b", content: "乙" },
        ],
      },
    ],
  } as Project;
  script(core);
  useProjects.setState({ details: {} });
  useUi.setState({ toasts: [] });
  editor().leave();
  await loadDetail("p", true);
  editor().enter("p");
  editor().open("a");
});

test("what is typed is saved before another chapter opens, the last keystroke too", async () => {
  editor().type("甲一");
  const settled = editor().settle();
  editor().type("甲一二");
  expect(await settled).toBe(true);
  expect(storedText("a")).toBe("甲一二");
  editor().open("b");
  expect(editor()).toMatchObject({ draft: "乙", dirty: false, lastSaved: null });
});

test("two quick clicks on other chapters wait for one save", async () => {
  editor().type("甲一");
  const select = async (id: string) => (await editor().settle()) && editor().open(id);
  await Promise.all([select("b"), select("a"), select("b")]);
  expect(editor()).toMatchObject({ selectedId: "b", draft: "乙" });
  expect(useUi.getState().toasts).toMatchObject([{ text: "章节已保存" }]);
});

test("a failed save keeps the chapter open with its text", async () => {
  editor().type("甲一");
  script({ "projects.get": core["projects.get"] });
  expect(await editor().save()).toBe(false);
  expect(editor()).toMatchObject({ draft: "甲一", dirty: true, saving: false, lastSaved: null });
  expect(useUi.getState().toasts).toEqual([]);
  expect(await editor().settle()).toBe(false);
  expect(useUi.getState().toasts).toMatchObject([{ kind: "error" }]);
});

test("it is saved only when the text on the screen is", async () => {
  const answer = later<Project>();
  script({ ...core, "projects.updateChapter": () => answer.promise });
  editor().type("甲一");
  const save = editor().save();
  await vi.waitFor(() => expect(editor().sending).toEqual(["甲一"]));
  editor().type("甲一二");
  answer.give(storeText("a", "甲一"));
  expect(await save).toBe(true);
  expect(editor()).toMatchObject({ draft: "甲一二", dirty: true, lastSaved: null, rift: null });

  script(core);
  await editor().save();
  expect(editor()).toMatchObject({ dirty: false, lastSaved: expect.any(String) });
});

test("a reload brings a new text to the screen unless something is typed there", async () => {
  storeText("a", "新稿");
  await loadDetail("p", true);
  expect(editor()).toMatchObject({ draft: "新稿", dirty: false });

  editor().type("新稿一");
  store((chapter) => (chapter.id === "b" ? null : chapter));
  await loadDetail("p", true);
  expect(editor()).toMatchObject({ draft: "新稿一", dirty: true, rift: null });
});

test("the text that a run has replaced can come back", async () => {
  editor().type("手写的");
  await editor().save();
  for (const draft of ["初稿", "再稿"]) {
    storeText("a", draft);
    await loadDetail("p", true);
  }
  editor().takeBack();
  expect(editor()).toMatchObject({ draft: "手写的", dirty: true });
  expect(await editor().save()).toBe(true);
  expect(storedText("a")).toBe("手写的");
  editor().takeBack();
  expect(editor().draft).toBe("再稿");

  editor().open("b");
  storeText("a", "三稿");
  await loadDetail("p", true);
  editor().open("a");
  expect(editor()).toMatchObject({ draft: "三稿", dirty: false });
  editor().takeBack();
  expect(editor().draft).toBe("手写的");
});

test("a text stored under the typed one is covered only on the creator's word", async () => {
  editor().type("我的");
  // Nothing has told the page of it yet.
  storeText("a", "新稿");
  const first = editor().save();
  await choose(null);
  expect(await first).toBe(false);
  expect(storedText("a")).toBe("新稿");

  const second = editor().save();
  await choose("typed");
  expect(await second).toBe(true);
  expect(storedText("a")).toBe("我的");
  editor().type("我的一");
  expect(await editor().save()).toBe(true);
});

test("the stored text can take the place of the typed one", async () => {
  editor().type("我的");
  storeText("a", "新稿");
  const settled = editor().settle();
  await choose("stored");
  expect(await settled).toBe(true);
  expect(editor()).toMatchObject({ draft: "新稿", dirty: false });
  expect(storedText("a")).toBe("新稿");
});

test("a chapter replaced under typed text comes back with it", async () => {
  editor().type("我的");
  store((chapter) => (chapter.id === "a" ? null : chapter));
  await loadDetail("p", true);
  expect(editor()).toMatchObject({ draft: "我的", rift: "gone" });
  expect(await editor().save()).toBe(true);
  expect(stored.volumes[0]?.chapters.map(({ id, content }) => [id, content])).toEqual([
    ["b", "乙"],
    ["a", "我的"],
  ]);
  expect(editor()).toMatchObject({ draft: "我的", dirty: false, rift: null });
});

test("a page that goes sends what is typed at once, past every waiting change", () => {
  void useProjects.getState().editProject("p", "volumes", (volumes) => volumes);
  editor().type("最后一句");
  editor().sendPending();
  expect(calls.at(-1)).toEqual(["projects.updateChapter", "p", "a", { content: "最后一句" }]);
  const sentSoFar = calls.length;
  editor().open("b");
  editor().sendPending();
  expect(calls).toHaveLength(sentSoFar);
});
