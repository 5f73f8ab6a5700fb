import { beforeEach, expect, test, vi } from "vitest";
import type { Project, ProjectEdit } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { withEdit } from "../../../../shared/work/projectEdit.ts";
import { later, script } from "../../api/scriptedApi.ts";
import { useUi } from "../../stores/ui/ui.ts";
import {
  dropSynopsis,
  editSynopsis,
  saveSynopsis,
  settleSynopsis,
  typeSynopsis,
  useSynopsisEdit,
} from "./synopsisEdit.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const first = newChapter({ id: "a", title: "第1章", order: 1, synopsis: "起雾" });
const second = newChapter({ id: "b", title: "第2章", order: 2 });
let stored: Project;
const synopses = () =>
  stored.volumes.flatMap(({ chapters }) => chapters.map(({ synopsis }) => synopsis));
const edit = () => useSynopsisEdit.getState().edit;
const core = {
  "projects.get": () => stored,
  "projects.edit": (_: string, edited: ProjectEdit) => {
    stored = withEdit(stored, edited) ?? stored;
    return stored;
  },
};

beforeEach(() => {
  dropSynopsis();
  useUi.setState({ toasts: [] });
  stored = { id: "p", volumes: [{ id: "v", chapters: [first, second] }] } as Project;
  script(core);
});

test("whoever turns to another chapter leaves nothing unsaved behind", async () => {
  await editSynopsis("p", first);
  typeSynopsis("  雾散了 ");
  await editSynopsis("p", second);
  expect([synopses(), edit()?.chapterId]).toEqual([["雾散了", ""], "b"]);
  await editSynopsis("p", first);
  expect(useUi.getState().toasts.map(({ text }) => text)).toEqual(["梗概已保存"]);
});

test("a synopsis whose chapter has gone isn't saved and stays", async () => {
  await editSynopsis("p", first);
  typeSynopsis("雾散了");
  stored = { ...stored, volumes: [{ id: "v", chapters: [second] }] } as Project;
  expect(await saveSynopsis()).toBe(false);
  await editSynopsis("p", second);
  expect(edit()).toMatchObject({ chapterId: "a", text: "雾散了" });
  expect(useUi.getState().toasts.map(({ text }) => text)).toEqual(["保存失败", "保存失败"]);
});

test("one that was stored meanwhile gives way only to whoever has seen it", async () => {
  await editSynopsis("p", first);
  typeSynopsis("雾散了");
  const planned = { ...first, synopsis: "灯灭了" };
  stored = { ...stored, volumes: [{ id: "v", chapters: [planned] }] } as Project;
  expect(await settleSynopsis()).toBe(false);
  expect([synopses(), edit()?.text]).toEqual([["灯灭了"], "雾散了"]);
  expect(await saveSynopsis()).toBe(true);
  expect(synopses()).toEqual(["雾散了"]);
});

test("what is typed during a save stays open", async () => {
  const answer = later<Project>();
  script({ ...core, "projects.get": () => answer.promise });
  await editSynopsis("p", first);
  typeSynopsis("");
  const save = saveSynopsis();
  typeSynopsis("又起雾了");
  answer.give(stored);
  await save;
  expect([synopses()[0], edit()?.text]).toEqual(["", "又起雾了"]);
});
