/*
 * Checks which folder is opened when the variable's value comes plain, with a trailing blank, or
 * in quotation marks. Each row creates up to two folders, whose names differ by that blank, with
 * or without works in them.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { dataRoot } from "./dataRoot.ts";

/** `set INKWREN_DATA_DIR=C:\mywork && …` gives the value a blank, and `="C:\my work"` its marks. */
test.each([
  { there: {}, plain: "mywork", blank: "mywork", marks: "mywork" },
  { there: { "mywork ": 1 }, plain: "mywork ", blank: "mywork ", marks: "mywork " },
  { there: { mywork: 0, "mywork ": 1 }, plain: "mywork ", blank: "mywork ", marks: "mywork " },
  { there: { mywork: 1, "mywork ": 0 }, plain: "mywork", blank: "mywork", marks: "mywork" },
  { there: { mywork: 1, "mywork ": 1 }, plain: "mywork", blank: "mywork ", marks: "mywork" },
])("where there are works in %j, each way to write the variable opens them", (expected) => {
  const root = mkdtempSync(join(tmpdir(), "data-"));
  onTestFinished(() => {
    rmSync(root, { recursive: true });
    vi.restoreAllMocks();
  });
  for (const [name, works] of Object.entries(expected.there)) {
    mkdirSync(join(root, name, "projects"), { recursive: true });
    // A 0 leaves the projects folder empty, which must not count as having works.
    if (works) writeFileSync(join(root, name, "projects", "p.json"), "{}");
  }
  const log = vi.spyOn(console, "log").mockReturnValue();
  const path = join(root, "mywork");
  const opened = (value: string) => dataRoot("win32", { INKWREN_DATA_DIR: value });
  expect(opened(path)).toBe(join(root, expected.plain));
  // The value as written is tried first, so with works in both folders the blank opens "mywork ",
  // while the other two ways open "mywork".
  expect(opened(`${path} `)).toBe(join(root, expected.blank));
  expect(opened(`"${path}" `)).toBe(join(root, expected.marks));
  // Only works in both folders call for a notice, once for each of the three calls.
  const isDivided = Object.values(expected.there).join() === "1,1";
  expect(log).toHaveBeenCalledTimes(isDivided ? 3 : 0);
});
