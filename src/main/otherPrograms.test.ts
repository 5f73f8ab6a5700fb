/*
 * Checks how two of the core's stores get along with a sync program that replaces, cuts off or
 * removes their files. The core's own entries have to join what arrives, and a file that can't be
 * read is waited for before it is written anew. Both stores go through the same tests by way of a
 * small table of add, remove and list. Each test compares what the core lists with what is on
 * disk.
 */
import { existsSync, rmSync, writeFileSync } from "node:fs";
import { afterEach, expect, test, vi } from "vitest";
import { startTestCore, type TestCore } from "./testing/testCore.ts";

const STORES = [
  {
    file: "publish-drafts.json",
    // Here the title serves as the id; a session is created from its title alone, so the test
    // looks its id up before removing it.
    add: ({ invoke }: TestCore, title: string) => invoke("publish.save", { id: title, title }),
    remove: ({ invoke }: TestCore, id: string) => invoke("publish.remove", id),
    list: ({ invoke }: TestCore) => invoke("publish.drafts"),
  },
  {
    file: "sessions.json",
    add: ({ invoke }: TestCore, title: string) => invoke("sessions.create", { title }),
    remove: ({ invoke }: TestCore, id: string) => invoke("sessions.remove", id),
    list: ({ invoke }: TestCore) => invoke("sessions.list"),
  },
];

async function open({ file, list }: (typeof STORES)[number]) {
  const core = await startTestCore();
  const path = core.path("data", file);
  /** What a sync program brings from another computer. */
  const bring = (...titles: string[]) =>
    writeFileSync(path, JSON.stringify(titles.map((title) => ({ id: title, title }))));
  // Sorted, so the order in which entries are merged doesn't matter.
  const names = (entries: unknown) =>
    (entries as { title: string }[]).map(({ title }) => title).sort();
  const listed = async () => names(await list(core));
  const stored = () => names(core.readJson("data", file));
  return { core, path, bring, listed, stored };
}

afterEach(() => {
  vi.useRealTimers();
});

test.each(STORES)("what was made here joins the $file of another computer", async (store) => {
  const { core, bring, listed, stored } = await open(store);
  await store.add(core, "a");
  await store.add(core, "b");
  bring("x");
  expect(await listed()).toEqual(["a", "b", "x"]);
  // Two open programs don't answer each other.
  expect(stored()).toEqual(["x"]);
  // The next change made here writes the merged list, with a and b, which the file had lost.
  await store.add(core, "c");
  expect(stored()).toEqual(["a", "b", "c", "x"]);

  const [made] = (await store.list(core)).filter(({ title }) => title === "a");
  // The removal has to last: when y arrives, a must not come back with the entries kept here.
  await store.remove(core, made?.id ?? "");
  bring("y");
  expect(await listed()).toEqual(["b", "c", "y"]);
  // Quitting writes the merged list, though nothing was changed here since y came.
  await core.quit();
  expect(stored()).toEqual(["b", "c", "y"]);
});

test.each(STORES.flatMap((store) => ["half", "missing"].map((state) => ({ ...store, state }))))(
  "a $state $file is waited for, and after a minute written anew",
  async ({ state, ...store }) => {
    // Only these are faked, so that a minute passes at once while file access runs as usual.
    vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout"] });
    const { core, path, bring, listed, stored } = await open(store);
    await store.add(core, "a");
    const lose = () => (state === "half" ? writeFileSync(path, '[{"id":') : rmSync(path));
    lose();
    expect(await listed()).toEqual(["a"]);
    // The refused entry leaves no trace: b is in none of the later lists.
    await expect(store.add(core, "b")).rejects.toThrow("还没有同步完");
    bring("x");
    expect(await listed()).toEqual(["a", "x"]);

    lose();
    expect(await listed()).toEqual(["a", "x"]);
    // 59 seconds are still within the minute; 3 more make 62 and pass it.
    await vi.advanceTimersByTimeAsync(59_000);
    expect(existsSync(`${path}.damaged`)).toBe(false);
    await vi.advanceTimersByTimeAsync(3000);
    await vi.waitFor(() => expect(stored()).toEqual(["a", "x"]));
    // Only a half file leaves something to put aside.
    expect(existsSync(`${path}.damaged`)).toBe(state === "half");
  },
);
