/*
 * Checks how the core behaves when another program holds one of its files for 30 ms, 2000 ms or
 * without end. Each row of a table names the file, the work that needs it, and the outcome for a
 * short and for a long hold. A first core fills a data folder and quits; then the file is held and
 * a second core does the work on the same folder.
 */
import { createHash } from "node:crypto";
import { existsSync, readdirSync } from "node:fs";
import { afterEach, expect, test, vi } from "vitest";
import { messageOf } from "../shared/messageOf.ts";
import { temporaryFor } from "./base/files.ts";
import { takeDataFolder } from "./platform/browser/takeDataFolder.ts";
import { holdFile } from "./testing/holdFile.ts";
import { startTestCore, type TestCore } from "./testing/testCore.ts";

// The spy option keeps the real functions but makes the exports replaceable, which those of a
// built-in module otherwise aren't.
vi.mock("node:fs", { spy: true });
vi.mock("node:fs/promises", { spy: true });

afterEach(() => vi.restoreAllMocks());

interface Row {
  what: string;
  /** The file that another program holds, under the data folder. */
  file: (id: string) => string;
  work: (core: TestCore, id: string) => Promise<unknown>;
  /** What comes of it when the file is soon free. */
  done: unknown;
  /** The same while it stays held, or the beginning of the failure. */
  held: unknown;
}

const PLACE = "homeIdea/idea";
/**
 * The name is the first 32 hex digits of the hash of the place. It has to match the core's own
 * naming, or the hold would touch a file that nobody reads.
 */
const TYPED_FILE = `data/typed/${createHash("sha256").update(PLACE).digest("hex").slice(0, 32)}.json`;
const workFile = (id: string) => `projects/${id}.json`;
const ROWS: Row[] = [
  {
    what: "the settings are read",
    file: () => "data/settings.json",
    work: async (core) => (await core.invoke("settings.get")).profileName,
    done: "砚友",
    held: undefined,
  },
  {
    what: "a picture goes that what was typed may name",
    file: () => TYPED_FILE,
    work: async (core) => {
      const address = await core.invoke("publish.keepPicture", "data:image/png;base64,AAAA");
      await core.invoke("publish.dropPictures", [address]);
      // Counts what is left: 1 under a long hold means that the picture was spared while the typed
      // text couldn't be read.
      return readdirSync(core.path("data", "pictures")).length;
    },
    done: 0,
    held: 1,
  },
  {
    what: "typed text is read",
    file: () => TYPED_FILE,
    work: async (core) => (await core.invoke("typed.all"))[PLACE],
    done: "雨停了。",
    held: undefined,
  },
  {
    what: "a work is opened",
    file: workFile,
    work: async (core, id) => (await core.invoke("projects.get", id))?.title,
    done: "潮信",
    held: "作品暂时读不出来",
  },
  {
    what: "a work is saved",
    // The hold is on the path the save writes to first, not on the work's own file.
    file: (id) => temporaryFor(workFile(id)),
    work: async (core, id) => (await core.invoke("projects.update", id, { title: "归航" }))?.title,
    done: "归航",
    held: "没有存上",
  },
  {
    what: "a work is deleted",
    file: workFile,
    work: (core, id) => core.invoke("projects.remove", id),
    done: undefined,
    held: "作品没有删除",
  },
  {
    what: "the data folder is taken",
    file: () => `data/.writable-${process.pid}`,
    // Whether another process has it isn't the question.
    work: (core) => takeDataFolder(core.path()).then(() => "taken"),
    done: "taken",
    held: "taken",
  },
];

// Seven rows with three lengths each make 21 cases.
test.each(
  ROWS.flatMap((row) => [30, 2000, Number.POSITIVE_INFINITY].map((ms) => ({ ...row, ms }))),
)("$what while the file is held for $ms ms", async ({ file, work, done, held, ms }) => {
  const before = await startTestCore();
  await before.invoke("settings.set", { profileName: "砚友" });
  await before.invoke("typed.keep", PLACE, "雨停了。");
  const init = { kind: "novel", title: "潮信", premise: "", target: {} } as const;
  const { id } = await before.invoke("projects.create", init);
  // The first core has to be gone before the hold begins, so that its own writes don't meet it.
  await before.quit();

  const letGo = holdFile(before.path(file(id)), ms);
  const core = await startTestCore(before.path());
  // A failure becomes its message, so one comparison serves answers and failures alike.
  const outcome = await work(core, id).catch(messageOf);
  const expected = ms === 30 ? done : held;
  // Texts need only be contained, since a failure's row gives just its beginning; undefined and
  // counts have to match exactly.
  if (typeof expected === "string") expect(outcome).toContain(expected);
  else expect(outcome).toBe(expected);
  // An endless hold has to end before the core quits.
  letGo();
  // Whatever was refused, the file is as it was.
  if (ms !== 30) expect(existsSync(core.path(workFile(id)))).toBe(true);
  await core.quit();
});
