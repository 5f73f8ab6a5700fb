import { beforeEach, expect, test, vi } from "vitest";
import { create } from "zustand";

const stored = new Map<string, string>();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
  removeItem: (key: string) => void stored.delete(key),
});

const { keepThroughCrash } = await import("./keepThroughCrash.ts");

beforeEach(() => void vi.useFakeTimers());

/** A page's store, as each start makes it anew. */
function start() {
  const store = create(() => ({ text: "", isSaved: true }));
  keepThroughCrash("texts", store, ({ text, isSaved }) => (isSaved ? {} : { text, isSaved }));
  return store;
}

test("what was typed is there after a start that nobody announced, until it is saved", () => {
  const first = start();
  first.setState({ text: "守灯人推", isSaved: false });
  vi.advanceTimersByTime(900);
  first.setState({ text: "守灯人推开窗" });
  vi.advanceTimersByTime(100);

  const second = start();
  expect(second.getState()).toEqual({ text: "守灯人推开窗", isSaved: false });
  second.setState({ isSaved: true });
  vi.runAllTimers();
  expect(start().getState().text).toBe("");
});
