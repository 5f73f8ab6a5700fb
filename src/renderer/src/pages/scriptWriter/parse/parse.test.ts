/*
 * Checks which files are refused, by name and size, and how a work's scenes, props and shots are
 * counted.
 */
import { expect, test } from "vitest";
import type { Project } from "../../../../../shared/types/project.ts";
import { refusalOf } from "./scriptFile.ts";
import { countScriptStats } from "./scriptStats.ts";

// 2,097,152 bytes is exactly the limit and still passes; one more is too large. Endings match in
// either case.
test.each([
  ["场次.TXT", 2_097_152, null],
  ["场次.text", 1, null],
  ["场次.txt", 2_097_153, "过大"],
  ["场次.DOCX", 1, "另存为 .txt"],
  ["场次.rtf", 1, "仅支持"],
])("%s of %i bytes", (name, size, refusal) => {
  if (refusal) expect(refusalOf({ name, size })).toContain(refusal);
  else expect(refusalOf({ name, size })).toBeNull();
});

test("scenes and props count once, however often they come", () => {
  const scene = (location: string, title: string) => ({ location, title });
  const first = { scenes: [scene("旧宅", "雪夜"), scene("", " ")], shots: [{}, {}] };
  const second = { scenes: [scene("旧宅 ", "雪夜"), scene("旧宅", "晨")], shots: [{}] };
  const project = {
    characters: [{}],
    worldbook: ["青铜令牌", "青铜令牌 ", "车辆·马车"].map((key) => ({ key })),
    volumes: [{ chapters: [first] }, { chapters: [second] }],
  } as unknown as Project;
  // Four scenes give two: one is blank, and "旧宅 " equals "旧宅" once trimmed, which leaves 雪夜 and 晨.
  const stats = { characters: 1, scenes: 2, props: 1 };
  expect(countScriptStats(project, first as never)).toEqual({ ...stats, shots: 2 });
  expect(countScriptStats(project, null)).toEqual({ ...stats, shots: 3 });
});
