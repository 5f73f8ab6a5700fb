import { expect, test } from "vitest";
import type { Project } from "../types/project.ts";
import { storyOf } from "./storyOf.ts";

test("a script that came in as the premise isn't told once more when the episodes have it", () => {
  const scenes = ["第1场 灯塔 夜\n老周：谁？", "第2场 码头 日\n阿渡：我。"];
  const premise = `守灯人的七天。\n${scenes.join("\n")}`;
  const told = (...contents: string[]) => {
    const chapters = contents.map((content) => ({ content }));
    return storyOf({ premise, volumes: [{ chapters }] } as Project);
  };
  expect(told(...scenes)).toBe("守灯人的七天。");
  expect(told(scenes[0] ?? "")).toBe(premise);
});
