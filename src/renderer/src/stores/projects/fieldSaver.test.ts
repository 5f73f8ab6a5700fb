/*
 * Checks how a field saver for docs holds changes back, sends them through projects.update and
 * keeps what couldn't be sent. Each test gets a new saver and a fake clock, so delays are stepped
 * through by the millisecond and nothing is left over from the test before. The recorded calls
 * show what was sent and when, the saves store shows the state that a page would see, and unsaved
 * shows the value still held. The later tests cover closing windows, removed projects and works
 * that were changed elsewhere.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { PAGE_LEAVES } from "../../../../bridge/leaving.ts";
import type { Project, ReadProject } from "../../../../shared/types/project.ts";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { calls, later, script } from "../../api/scriptedApi.ts";
import { fieldSaver } from "./fieldSaver.ts";
import { watchLeaving } from "./leaving.ts";
import { useProjects } from "./projects.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const tellFailure = vi.fn();
let docs = fieldSaver("docs", tellFailure);
/**
 * A change is handed over as a function that gives the value, so this returns one.
 */
const doc = (title: string) => () => [{ title } as WorkspaceDoc];
const status = (id: string) => docs.saves.getState()[id];
/** Project and title of each save that was sent. */
const sent = () =>
  calls.map(([, id, fields]) => `${id} ${(fields as Pick<Project, "docs">).docs?.[0]?.title}`);

beforeEach(() => {
  vi.useFakeTimers();
  tellFailure.mockReset();
  docs = fieldSaver("docs", tellFailure);
  script({ "projects.update": () => null, "projects.remove": () => {} });
  useProjects.setState({ details: { a: { id: "a" } as Project } });
});
afterEach(() => {
  vi.useRealTimers();
});

test("the delay of the last change counts, and one save holds them all", async () => {
  docs.change("a", doc("1"), 600);
  await vi.advanceTimersByTimeAsync(100);
  docs.change("a", doc("2"), 200);
  // Without a delay of its own, this change keeps the 200 ms set just before it. The save goes out
  // at 300 ms, not at 600, and carries title 3.
  docs.change("a", doc("3"));
  await vi.advanceTimersByTimeAsync(199);
  expect(sent()).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(calls).toEqual([["projects.update", "a", { docs: doc("3")() }, { quiet: true }]]);
  expect(useProjects.getState().details.a?.docs).toEqual(doc("3")());
  expect(status("a")).toEqual({
    unsaved: false,
    changed: false,
    saving: false,
    savedAt: Date.now(),
    failure: null,
  });

  // No delay has been given since the last save, so this change is still not sent after 20
  // seconds.
  docs.change("a", doc("4"));
  await vi.advanceTimersByTimeAsync(20_000);
  expect(sent()).toHaveLength(1);
});

test("neither changes without a pause nor an endless gesture keep a text unsaved", async () => {
  docs.pause();
  // Steps of 500 ms never let the 600 ms delay run out. Title 19 is typed at 9,500 ms and title 20
  // at 10,000, so a save that carries 19 went out between them, in spite of the pause.
  for (let n = 0; n <= 20; n += 1) {
    docs.change("a", doc(`${n}`), 600);
    await vi.advanceTimersByTimeAsync(500);
  }
  expect(sent()).toEqual(["a 19"]);
});

test("a save that falls due during a gesture follows it", async () => {
  docs.change("a", doc("1"), 300);
  const release = docs.pause();
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent()).toEqual([]);
  release();
  // The save isn't sent in the moment of release, but within the 300 ms after it.
  await vi.advanceTimersByTimeAsync(300);
  expect(sent()).toEqual(["a 1"]);
});

test("one save at a time, then the newest value; each project gets its own", async () => {
  // The answer is held back by hand, so the first save stays under way while more is typed.
  const answer = later<null>();
  script({ "projects.update": () => answer.promise });
  docs.change("a", doc("1"), 200);
  await vi.advanceTimersByTimeAsync(200);
  docs.change("a", doc("2"), 200);
  docs.change("b", doc("b"), 200);
  docs.change("a", doc("3"), 200);
  await vi.advanceTimersByTimeAsync(1000);
  // Title 3 is due but waits for the save of title 1, while project b isn't held up by a. Title 2
  // is never sent.
  expect(sent()).toEqual(["a 1", "b b"]);
  expect(docs.unsaved("a")).toEqual(doc("3")());
  answer.give(null);
  // Advancing by 0 ms lets the promise callbacks run without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  expect(sent()).toEqual(["a 1", "b b", "a 3"]);
  expect(docs.unsaved("a")).toBeUndefined();
});

test("a flush sends at once, while an earlier save runs too", async () => {
  const answer = later<null>();
  script({ "projects.update": () => answer.promise });
  docs.change("a", doc("1"), 0);
  await vi.advanceTimersByTimeAsync(0);
  docs.change("a", doc("2"), 500);
  const flushed = docs.flush("a");
  // Both are sent before anything is awaited: a flush doesn't queue behind the save under way. The
  // two share one answer, so giving it once settles both.
  expect(sent()).toEqual(["a 1", "a 2"]);
  answer.give(null);
  expect(await flushed).toBe(true);
});

test("what a closing window sends is written down too, and nothing older", async () => {
  const written: unknown[] = [];
  // The updates never settle, so the flushes below can't be awaited; only what is written down in
  // the meantime counts.
  script({
    "typed.keep": (_, typed) => void written.push(typed),
    "projects.update": () => later<null>().promise,
  });
  const a = { id: "a", docs: doc("0")() } as Project;
  useProjects.setState({ details: { a, b: { id: "b" } as Project } });
  docs.change("a", doc("1"), 600);
  await vi.advanceTimersByTimeAsync(500);
  docs.change("a", doc("2"), 600);
  void docs.flush();
  // Title 1 was written down although its 600 ms had not run out; the flush then adds title 2.
  expect(written).toMatchObject([{ change: { now: doc("1")() } }, { change: { now: doc("2")() } }]);
  // Title 0 is what the project held at the start, so there is nothing left to keep and null is
  // written.
  docs.change("a", doc("0"), 600);
  void docs.flush();
  expect(written.at(-1)).toBeNull();
  docs.change("b", doc("typed last"), 600);
  void docs.flush();
  expect(written.at(-1)).toMatchObject({ change: { now: doc("typed last")() } });
});

test("a failure is told once, stays until a save succeeds, and loses nothing", async () => {
  const fail = () => Promise.reject(new Error("磁盘已满"));
  script({ "projects.update": fail });
  docs.change("a", doc("1"), 0);
  await vi.advanceTimersByTimeAsync(11_000);
  // The second send is a retry with no new change. It fails without another message, whereas the
  // flush below tells its failure again.
  expect(sent()).toEqual(["a 1", "a 1"]);
  expect(tellFailure.mock.calls).toEqual([["磁盘已满"]]);
  expect(status("a")).toEqual({
    unsaved: true,
    changed: false,
    saving: false,
    savedAt: null,
    failure: "磁盘已满",
  });
  expect(docs.unsaved("a")).toEqual(doc("1")());
  expect(await docs.flush()).toBe(false);
  expect(tellFailure).toHaveBeenCalledTimes(2);

  script({ "projects.update": () => null });
  expect(await docs.flush()).toBe(true);
  expect(status("a")).toMatchObject({ unsaved: false, failure: null });
});

test("what is typed on while a save fails is what counts", async () => {
  const answer = later<null>();
  // The rejection waits for the answer, which leaves time to type on while the save is still
  // running.
  script({ "projects.update": () => answer.promise.then(() => Promise.reject(new Error("满"))) });
  docs.change("a", doc("1"), 0);
  await vi.advanceTimersByTimeAsync(0);
  docs.change("a", doc("1, and on"), 500);
  answer.give(null);
  await vi.advanceTimersByTimeAsync(0);
  expect(docs.unsaved("a")).toEqual(doc("1, and on")());
  // A new script also empties the recorded calls, so the failed save of title 1 is missing from
  // the list below.
  script({ "projects.update": () => null });
  await vi.advanceTimersByTimeAsync(500);
  expect(sent()).toEqual(["a 1, and on"]);
});

test("what couldn't be saved opens as the newest, as a change, and is saved soon", async () => {
  const stored = { id: "a", docs: doc("old")() } as Project;
  // With nothing unsaved, open gives back the stored array itself and not a copy.
  expect(docs.open(stored)).toBe(stored.docs);
  script({ "projects.update": () => Promise.reject(new Error("磁盘已满")) });
  docs.change("a", doc("1"), 500);
  expect(await docs.flush("a")).toBe(false);

  script({ "projects.update": () => null });
  expect(docs.open(stored)).toEqual(doc("1")());
  expect(status("a")).toMatchObject({ changed: true, failure: "磁盘已满" });
  // No change was made after opening; open alone has set the save going.
  await vi.advanceTimersByTimeAsync(500);
  expect(sent()).toEqual(["a 1"]);
  expect(status("a")).toMatchObject({ unsaved: false, changed: false, failure: null });
});

test("a removed project is left alone", async () => {
  docs.change("a", doc("1"), 500);
  await useProjects.getState().remove("a");
  await vi.advanceTimersByTimeAsync(1000);
  // The waiting save is dropped, since an update after the removal would be sent for a work that
  // is gone.
  expect(calls).toEqual([["projects.remove", "a"]]);
  expect(docs.saves.getState()).toEqual({});
});

test("a work that another program has written keeps its part, and an open page takes it over", async () => {
  const own = (id: string, content: string) => ({ id, content }) as WorkspaceDoc;
  let stored = {
    id: "a",
    volumes: [],
    docs: [own("x", "灯"), own("y", "钟"), own("z", "")],
  } as unknown as ReadProject;
  script({
    "projects.get": () => stored,
    "projects.update": (_, fields, options) => {
      // An update that was made against another count of replacements is refused by answering the
      // stored project. Null means that it was stored.
      if (options?.timesReplaced !== stored.timesReplaced) return stored;
      stored = { ...stored, ...fields };
      return null;
    },
    "projects.edit": (_, { fields }) => {
      stored = { ...stored, ...fields };
      return stored;
    },
  });
  const taken = vi.fn();
  docs.follow(taken);
  docs.open(stored);
  stored = {
    ...stored,
    docs: [own("x", "灯塔"), own("z", ""), own("new", "雾")],
    timesReplaced: 1,
  };
  // Compared with the opened docs, x is untouched, y is changed, z is left out and mine is new.
  const typed = [own("x", "灯"), own("y", "钟声"), own("mine", "雨")];
  docs.change("a", () => typed, 0);
  await vi.advanceTimersByTimeAsync(0);
  // The other program's x and new are kept. The typed y survives although it was deleted there, z
  // goes because only its removal is a change, and mine is added last.
  const joined = [own("x", "灯塔"), own("new", "雾"), own("y", "钟声"), own("mine", "雨")];
  expect(stored.docs).toEqual(joined);
  expect(taken.mock.calls).toEqual([[stored]]);

  // The joined docs are now the starting point, so leaving out new, y and mine counts as deleting
  // them, and they don't come back.
  docs.change("a", () => [own("x", "")], 0);
  await vi.advanceTimersByTimeAsync(0);
  expect(stored.docs).toEqual([own("x", "")]);
});

test("a page that may be leaving sends what is unsaved, and asks first after a failure", async () => {
  const window = new EventTarget();
  vi.stubGlobal("window", window);
  const documentElement = new EventTarget();
  vi.stubGlobal("document", { documentElement });
  watchLeaving();
  // dispatchEvent answers false when a listener has prevented the default, which is how a page
  // holds up its own closing.
  const mayLeave = () => window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  docs.change("a", doc("1"), 500);
  expect(mayLeave()).toBe(true);
  window.dispatchEvent(new Event(PAGE_LEAVES));
  expect(sent()).toEqual(["a 1"]);
  await vi.advanceTimersByTimeAsync(0);
  // With nothing scripted, the next update fails.
  script({});
  docs.change("a", doc("2"), 500);
  // The pointer leaves with no button held, and the change is sent long before its 500 ms are
  // over.
  documentElement.dispatchEvent(Object.assign(new Event("mouseleave"), { buttons: 0 }));
  expect(sent()).toEqual(["a 2"]);
  await vi.advanceTimersByTimeAsync(0);
  expect(mayLeave()).toBe(false);
  vi.unstubAllGlobals();
});
