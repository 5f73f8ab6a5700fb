/*
 * Checks who may import whom by reading the renderer's sources as text. One list of relative
 * imports is gathered when the module loads, and both tests filter it.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join, posix, sep } from "node:path";
import { expect, test } from "vitest";

const ROOT = import.meta.dirname;
/**
 * Finds static and dynamic imports alike, but only relative paths in double quotes.
 */
const IMPORTED = /\b(?:from|import)\s*\(?\s*"(\.[^"]+)"/g;
const EXEMPT = /^(demo|dev)\/|\.test\.tsx?$/;

const imports = readdirSync(ROOT, { recursive: true, encoding: "utf8" })
  .map((path) => path.replaceAll(sep, "/"))
  .filter((path) => /\.tsx?$/.test(path) && !EXEMPT.test(path))
  .flatMap((file) =>
    Array.from(readFileSync(join(ROOT, file), "utf8").matchAll(IMPORTED), ([, to = ""]) => ({
      file,
      imported: posix.join(posix.dirname(file), to),
    })),
  );

test("widgets and the editor know no store", () => {
  const wrong = imports.filter(
    ({ file, imported }) => /^(widgets|editor)\//.test(file) && imported.startsWith("stores/"),
  );
  expect(wrong).toEqual([]);
});

test("a page is imported by the page table alone, apart from the canvas with its studios", () => {
  // The folder under pages/ names the page; a file directly in pages/ belongs to none.
  const pageOf = (path: string) => /^pages\/[^/]+\//.exec(path)?.[0];
  const importers = imports
    .filter(({ file, imported }) => pageOf(imported) && pageOf(imported) !== pageOf(file))
    .map(({ file }) => file);
  // Compared as whole sets, so a listed importer that no longer imports a page fails too.
  expect(new Set(importers)).toEqual(
    new Set(["shell/pageTable.ts", "pages/canvas/StudioTabs.tsx"]),
  );
});
