/*
 * Lets three takers in one process compete for a single folder, one of them through a link, and
 * expects exactly one lock.
 */
import { mkdtempSync, rmSync, symlinkSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { lockFolder } from "./instanceLock.ts";

test("one of many takers gets a folder, by whatever path they reach it", async () => {
  const folder = mkdtempSync(join(tmpdir(), "lock-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const link = join(folder, "link");
  // Windows creates a junction without special rights; other systems ignore the type.
  symlinkSync(folder, link, "junction");
  const taken = await Promise.all([folder, link, folder].map((path) => lockFolder(path)));
  expect(taken.filter(Boolean)).toHaveLength(1);
  // The next folder may get the number of this one.
  for (const drop of taken) drop?.();
});
