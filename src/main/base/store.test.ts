/*
 * Runs two stores over real files in a test core's data folder: one with a title, whose troubles
 * are told, and one without. Store memory lasts for one run, so the stores made once at the top
 * read their files anew with each test's core. Tests damage, hold or block a file, make changes
 * and move the fake clock to let retries fire, then compare record, file and notices.
 */
import * as fs from "node:fs";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { list, record, text } from "../../shared/shape.ts";
import { holdFile } from "../testing/holdFile.ts";
import { startTestCore, type TestCore } from "../testing/testCore.ts";
import { temporaryFor } from "./files.ts";
import { takeNotices } from "./notices.ts";
import { createStore, type IfNotStored } from "./store.ts";

vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

/**
 * With `secretFields` a store counts as unshared: a broken file is taken as damaged at once, not
 * awaited for a minute as if a sync program were still bringing it.
 */
const options = {
  name: "words.json",
  shape: record({ words: list(text()), key: text() }),
  open: (stored?: { words: string[] }) => stored?.words ?? [],
  close: (words: string[]) => ({ words }),
  secretFields: ["key"],
};
const words = createStore({ ...options, title: "词语" });
const cache = createStore({ ...options, name: "cache.json" });
const adds = (word: string) => (before: string[]) => [...before, word];

let core: TestCore;
const file = (name = "words.json") => core.path("data", name);
const stored = () => fs.readFileSync(file(), "utf8").replace(/\s/g, "");
const put = (text: string) => fs.writeFileSync(file(), text);

/** The disk refuses what is written, until the function returned is called. */
function fillDisk(): () => void {
  // A folder at the temporary file's path makes the write fail before the store's own file is
  // touched.
  const obstacles = [temporaryFor(file()), temporaryFor(file("cache.json"))];
  for (const path of obstacles) fs.mkdirSync(path);
  return () => {
    for (const path of obstacles) fs.rmdirSync(path);
  };
}

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  vi.spyOn(console, "error").mockImplementation(() => {});
  core = await startTestCore();
  fs.mkdirSync(join(core.path(), "data"), { recursive: true });
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each<[IfNotStored, string[], number]>([
  ["fail", [], 0],
  ["tell", ["一", "二"], 1],
  ["ignore", ["一", "二"], 0],
])("on a disk that refuses, a change to %s leaves %j", (ifNotStored, left, notices) => {
  const makeRoom = fillDisk();
  for (const word of ["一", "二"]) {
    const change = () => words.change(ifNotStored, adds(word));
    if (ifNotStored === "fail") expect(change).toThrow("没有写入磁盘");
    else change();
  }
  expect(words.get()).toEqual(left);
  expect(takeNotices()).toHaveLength(notices);

  makeRoom();
  // `tell` and `ignore` leave changes that a retry writes after 5000 ms; for `fail` nothing is
  // due, so no timer is set and no file appears.
  vi.advanceTimersByTime(60_000);
  expect(fs.existsSync(file()) ? stored() : "").toBe(
    left.length > 0 ? '{"words":["一","二"]}' : "",
  );
});

test("what was to be written soon is still written after another change has failed", () => {
  words.changeSoon(adds("一"));
  const makeRoom = fillDisk();
  // This write clears the timer that 一 was waiting for before it fails, so it has to set a new
  // one.
  expect(() => words.change("fail", adds("二"))).toThrow();
  makeRoom();
  vi.advanceTimersByTime(60_000);
  expect(stored()).toBe('{"words":["一"]}');
});

test("a file held by another program isn't replaced: changes join it once it can be read", () => {
  put('{"words":["旧"]}');
  const letGo = holdFile(file());
  expect(words.get()).toEqual([]);
  expect(() => words.change("fail", adds("一"))).toThrow("words.json 正被另一个程序占用");
  words.change("tell", adds("二"));
  words.changeSoon(adds("三"));
  // Each look, 1000 ms apart, finds the file still held. 二 and 三 wait in `changes`; the refused 一
  // doesn't.
  vi.advanceTimersByTime(5000);
  expect(words.get()).toEqual(["二", "三"]);
  expect(takeNotices()).toEqual([expect.stringContaining("词语暂时读不出来")]);

  letGo();
  expect(stored()).toBe('{"words":["旧"]}');
  // The next look reads 旧, runs both waiting changes again on top of it and writes the result.
  vi.advanceTimersByTime(1000);
  expect(words.get()).toEqual(["旧", "二", "三"]);
  expect(stored()).toBe('{"words":["旧","二","三"]}');
  expect(takeNotices()).toEqual(["刚才被占用的词语已经读到了。"]);
});

test.each([
  ["no JSON", '{"words":["一"', ".damaged", '{"words":["一"', 1],
  ["an odd value", '{"words":[["一"]],"key":"k"}', ".original", '{"words":[["一"]]}', 0],
])("%s is copied before it is written over", (_, text, ending, copy, notices) => {
  put(text);
  words.get();
  expect(takeNotices()).toHaveLength(notices);
  expect(fs.existsSync(file() + ending)).toBe(false);
  words.change("fail", adds("二"));
  // The first change cleared `beforeWrite`, so this one can't replace the copy with a file that is
  // already new.
  words.change("fail", adds("三"));
  expect(fs.readFileSync(file() + ending, "utf8").replace(/\s/g, "")).toBe(copy);
  expect(fs.readdirSync(core.path("data"))).toHaveLength(2);
});

test("nobody hears of a cache", () => {
  fs.writeFileSync(file("cache.json"), "{");
  const makeRoom = fillDisk();
  expect(cache.change("tell", adds("一"))).toEqual(["一"]);
  makeRoom();
  expect(takeNotices()).toEqual([]);
});
