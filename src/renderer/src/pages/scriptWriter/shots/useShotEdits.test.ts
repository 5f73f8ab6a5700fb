import { beforeEach, expect, test, vi } from "vitest";
import type { KeptLists, Project, Shot } from "../../../../../shared/types/project.ts";
import { newChapter } from "../../../../../shared/work/newChapter.ts";
import { withEdit } from "../../../../../shared/work/projectEdit.ts";
import { calls, script } from "../../../api/scriptedApi.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import type { ShotField } from "./shotEdit.ts";
import { editField, saveShotEdits, takeBeside } from "./useShotEdits.ts";

vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));

const place = { projectId: "p", chapterId: "c" };
const shot = (id: string, durationSec: number) =>
  ({ id, dialogue: "旧", visualPrompt: "old", durationSec, order: 1, sceneId: "s" }) as Shot;

/** The core's copy. */
let stored: Project;
let changes = 0;
const store = (shots: Shot[], keptLists?: KeptLists[]) => {
  const chapter = newChapter({ id: "c", title: "第1集", order: 1, shots, keptLists });
  stored = {
    id: "p",
    updatedAt: `${++changes}`,
    volumes: [{ id: "v", chapters: [chapter] }],
  } as Project;
};
const shots = () => stored.volumes[0]?.chapters[0]?.shots;
/** Over what the page shows. */
const type = (shotId: string, field: ShotField, text: string) => {
  const shown = shots()?.find(({ id }) => id === shotId)?.[field];
  editField(place, shotId, field, text, String(shown));
};
const toasts = () => useUi.getState().toasts.map(({ text }) => text);

const core: Parameters<typeof script>[0] = {
  "projects.get": () => structuredClone(stored),
  "projects.edit": (_, edit) => {
    stored = withEdit(stored, edit) ?? stored;
    return stored;
  },
};

beforeEach(() => {
  useUi.setState({ toasts: [] });
  store([shot("a", 60), shot("b", 5)]);
  script(core);
});

test("cells left one after the other keep each its words, and nothing else changes", async () => {
  type("a", "dialogue", "「谁？」");
  const first = saveShotEdits(place);
  type("b", "visualPrompt", "rain");
  const second = saveShotEdits(place);
  type("b", "dialogue", "还在写");
  await Promise.all([first, second]);
  const written = [
    { ...shot("a", 60), dialogue: "「谁？」" },
    { ...shot("b", 5), visualPrompt: "rain" },
  ];
  expect(shots()).toEqual(written);
  await saveShotEdits(place);
  expect(shots()?.[1]?.dialogue).toBe("还在写");
});

test.each([
  ["2.6", 3],
  ["45", 30],
  ["0.4", 1],
  ["-3", 1],
  ["0", 60],
  ["", 60],
])("%o typed as a shot's seconds makes it last %i", async (typed, seconds) => {
  type("a", "durationSec", typed);
  await saveShotEdits(place);
  expect(shots()?.[0]?.durationSec).toBe(seconds);
});

test("a cell as it was writes nothing", async () => {
  type("a", "dialogue", "旧");
  await saveShotEdits(place);
  await saveShotEdits(place);
  expect(calls.filter(([name]) => name === "projects.edit")).toEqual([]);
});

test("a failed save is told, and the next one has its words", async () => {
  script({
    "projects.get": () => {
      throw new Error("磁盘已满");
    },
  });
  type("a", "dialogue", "「谁？」");
  await saveShotEdits(place);
  expect(toasts()).toEqual(["磁盘已满"]);
  script(core);
  type("b", "dialogue", "「我。」");
  await saveShotEdits(place);
  expect(shots()?.map(({ dialogue }) => dialogue)).toEqual(["「谁？」", "「我。」"]);
});

test("words that come too late for their shots go to those that are kept", async () => {
  type("a", "dialogue", "「谁？」");
  store([shot("new", 3)], [{ id: "k", scenes: [], shots: [shot("a", 60), shot("b", 5)] }]);
  await saveShotEdits(place);
  expect(toasts()).toEqual(["镜头刚换成新的，改动留在换下的那一份里"]);
  const [kept] = stored.volumes[0]?.chapters[0]?.keptLists ?? [];
  expect(kept?.shots).toEqual([{ ...shot("a", 60), dialogue: "「谁？」" }, shot("b", 5)]);
  expect(shots()).toEqual([shot("new", 3)]);
});

test("words for replaced shots that couldn't be written stay, and come with the next save", async () => {
  type("a", "dialogue", "「谁？」");
  store([shot("new", 3)], [{ id: "k", scenes: [], shots: [shot("a", 60)] }]);
  script({ "projects.get": core["projects.get"] });
  await saveShotEdits(place);
  script(core);
  await saveShotEdits(place);
  const [kept] = stored.volumes[0]?.chapters[0]?.keptLists ?? [];
  expect(kept?.shots).toMatchObject([{ dialogue: "「谁？」" }]);
});

test("words for a shot that is nowhere any more are told as lost", async () => {
  type("gone", "dialogue", "「谁？」");
  await saveShotEdits(place);
  expect(toasts()).toEqual(["改动所在的镜头已经不在了，没有写入"]);
});

test("unsaved words don't replace those that were stored since, and both can be had", async () => {
  type("a", "dialogue", "「谁？」");
  type("b", "dialogue", "旧，很旧");
  store([{ ...shot("a", 60), dialogue: "画布上写的" }, shot("b", 5)]);
  await saveShotEdits(place);
  const dialogues = () => shots()?.map(({ dialogue }) => dialogue);
  expect(dialogues()).toEqual(["画布上写的", "旧，很旧"]);

  takeBeside(place, "a", "dialogue", "画布上写的");
  await expect.poll(dialogues).toEqual(["「谁？」", "旧，很旧"]);
  takeBeside(place, "a", "dialogue", "「谁？」");
  await expect.poll(dialogues).toEqual(["画布上写的", "旧，很旧"]);
});

test("words typed on during a save aren't taken for somebody else's", async () => {
  type("a", "dialogue", "「谁？」");
  const first = saveShotEdits(place);
  type("a", "dialogue", "「我。」");
  await Promise.all([first, saveShotEdits(place)]);
  expect(shots()?.[0]?.dialogue).toBe("「我。」");
});
