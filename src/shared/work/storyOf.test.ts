import { expect, test } from "vitest";
import type { Project } from "../types/project.ts";
import { storyOf } from "./storyOf.ts";

const SCRIPT = ["1-1 灯塔\n老周：谁？\n1-2 码头\n阿渡：我。", "2-1 老屋\n老周：坐。\n2-2 海边"];
const STORY = "守灯人的七天。";
const premise = [STORY, "**第1集 归岛**\n", ...SCRIPT].join("\n");

const told = (premise: string, texts: readonly string[]) => {
  const chapters = texts.map((content) => ({ content }));
  return storyOf({ premise, volumes: [{ chapters }] } as Project);
};

test.each([
  ["stands in the episodes", true, SCRIPT],
  ["was written anew in part", true, [SCRIPT[0] ?? "", "场景一：礁石\n沈砚：走。"]],
  ["was written anew there", false, ["", "第1场 礁石\n沈砚：走。\n第2场 船上\n第3场 岸边"]],
  ["only planned the scenes", false, ["1-1 灯塔\n沈砚：走。\n1-2 码头\n2-1 老屋\n2-2 海边"]],
  ["is only begun there", false, ["第1场 灯塔\n老周：谁？\n第2场 码头"]],
])("a script that came in as the premise and %s isn't told once more: %s", (_, isThere, texts) => {
  expect(told(premise, texts)).toBe(isThere ? STORY : premise);
});

test("planned scenes of a single line each are told", () => {
  const plan = "第1集\n第1场 灯塔：他回来了\n第2集\n第1场 码头：船沉了\n第3集\n第1场 老屋";
  expect(told(plan, [plan])).toBe(plan);
});
