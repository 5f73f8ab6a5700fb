import { expect, test } from "vitest";
import type { Chapter, Scene, Shot } from "../types/project.ts";
import { withLists, withListsBack } from "./keptLists.ts";
import { newChapter } from "./newChapter.ts";

const scene = (id: string, title: string) => ({ id, order: 1, title }) as Scene;
const shot = (id: string) => ({ id, order: 1, dialogue: id }) as Shot;
const takeBack = (chapter: Chapter) => {
  const back = withListsBack(chapter, chapter.keptLists?.[0]?.id ?? "");
  if (!back) throw new Error("nothing is kept");
  return back;
};
const linesOf = ({ scenes, shots }: Pick<Chapter, "scenes" | "shots">) =>
  [...scenes.map(({ title }) => title), ...shots.map(({ id }) => id)].join(" ");

const chapter = newChapter({
  id: "c",
  title: "第1集",
  order: 1,
  scenes: [scene("a", "码头")],
  shots: [shot("first")],
});

test("shots come back into the scenes as they are written now", () => {
  const again = { ...chapter, ...withLists(chapter, { ...chapter, shots: [shot("second")] }) };
  const back = takeBack({ ...again, scenes: [scene("a", "雪夜的码头")] });
  expect(linesOf(back)).toBe("雪夜的码头 first");
  expect(back.keptLists?.map(linesOf)).toEqual(["雪夜的码头 second"]);
});

test("a changed scene is kept when its older self comes back among others", () => {
  const keptLists = [{ id: "k", scenes: [scene("a", "码头"), scene("b", "灯塔")], shots: [] }];
  const back = takeBack({ ...chapter, scenes: [scene("a", "雪夜的码头")], shots: [], keptLists });
  expect(linesOf(back)).toBe("码头 灯塔");
  expect(back.keptLists?.map(linesOf)).toEqual(["雪夜的码头"]);
});
