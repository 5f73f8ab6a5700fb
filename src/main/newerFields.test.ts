/*
 * Checks that fields unknown to this version survive when the core edits the file they are in. One
 * helper plants such a field in every record of the sample files, and another lists the places
 * where it is found. For each stored file an edit changes something else, and the places from
 * before the edit have to be there after the core has quit.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { isRecord } from "../shared/isRecord.ts";
import { WHOLE_FILES, WHOLE_PROJECT } from "./testing/oddRecords.ts";
import { newDataRoot, startTestCore, type TestCore } from "./testing/testCore.ts";

/** Every record with a field that only a newer version knows. */
function withNewer(value: unknown): unknown {
  // Goes down through lists and records: {a: [{}]} becomes {a: [{newer: "2"}], newer: "2"}.
  if (Array.isArray(value)) return value.map(withNewer);
  if (!isRecord(value)) return value;
  const fields = Object.entries(value).map(([name, own]) => [name, withNewer(own)]);
  return { ...Object.fromEntries(fields), newer: "2" };
}

/** The places of those fields. */
function newerIn(value: unknown, place = ""): string[] {
  // Lists count as well, with their positions as names, so the example above gives "/a/0" and "".
  if (typeof value !== "object" || value === null) return [];
  return Object.entries(value).flatMap(([name, own]) =>
    name === "newer" ? [place] : newerIn(own, `${place}/${name}`),
  );
}

/** Each changes something beside those fields. */
const EDITS: [string, (core: TestCore) => Promise<unknown>][] = [
  [
    "projects/whole.json",
    async ({ invoke }) => {
      // Edits the work and then a chapter inside it, so fields at both depths are put to the test.
      await invoke("projects.update", "whole", { premise: "改" });
      await invoke("projects.updateChapter", "whole", "chapter", { title: "改" });
    },
  ],
  ["data/sessions.json", ({ invoke }) => invoke("sessions.rename", "session", "改")],
  ["data/settings.json", ({ invoke }) => invoke("settings.set", { theme: "light" })],
  ["data/publish-drafts.json", ({ invoke }) => invoke("publish.update", "draft", { title: "改" })],
  [
    "data/doubao-tasks.json",
    ({ invoke }) => invoke("doubao.updateTask", "task", { status: "done" }),
  ],
  ["data/doubao.json", ({ invoke }) => invoke("doubao.updateAccount", "account", { name: "改" })],
  ["data/mcp.json", ({ invoke }) => invoke("mcp.update", "server", { name: "改" })],
  ["data/styles.json", ({ invoke }) => invoke("styles.removeLocal", "none")],
  ["data/capcut-drafts.json", ({ invoke }) => invoke("capcut.remove", "none")],
];

test.each(EDITS)(
  "what a newer version stored in %s outlives an edit beside it",
  async (file, edit) => {
    const root = newDataRoot();
    for (const folder of ["data", "projects"]) mkdirSync(join(root, folder));
    const files = Object.entries(WHOLE_FILES).map(
      ([name, whole]) => [`data/${name}`, whole] as const,
    );
    for (const [name, whole] of [...files, ["projects/whole.json", WHOLE_PROJECT] as const]) {
      writeFileSync(join(root, name), JSON.stringify(withNewer(whole)));
    }
    const core = await startTestCore(root);
    // Read from disk after the start, so the comparison covers what the edit and the quit do.
    const before = newerIn(core.readJson(file));
    await edit(core);
    // The file is read only after the quit, when no write can still be under way.
    await core.quit();
    // Further places may appear, but none may be missing.
    expect(newerIn(core.readJson(file))).toEqual(expect.arrayContaining(before));
  },
);
