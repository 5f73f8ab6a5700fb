import { expect, test } from "vitest";
import { createApi } from "./api.ts";
import type { ToCore, ToPage } from "./messages.ts";

/** The page's end of the bridge; messages cross as JSON, as they do in the window. */
function openPage() {
  const sent: ToCore[] = [];
  const { api, receive } = createApi((message) => sent.push(JSON.parse(JSON.stringify(message))));
  return { api, sent, receive: (message: ToPage) => receive(JSON.parse(JSON.stringify(message))) };
}

test("a call sends its row's arguments; a missing one stays absent or becomes an empty record", () => {
  const { api, sent } = openPage();
  const project = api.projects as unknown as Record<string, (...args: unknown[]) => void>;
  project.get?.("p1", "too many");
  project.update?.(undefined, { title: "长夜" });
  api.skills.marketDetail("slug");
  api.sessions.create();
  api.hotnews.feed(null as never);
  expect(sent.map(({ operation, args }) => [operation, args])).toEqual([
    ["projects.get", { 0: "p1" }],
    ["projects.update", { 1: { title: "长夜" } }],
    ["skills.marketDetail", { 0: "slug" }],
    ["sessions.create", { 0: {} }],
    ["hotnews.feed", { 0: {} }],
  ]);
});

test("calls settle each on their own, a failure with the bare sentence", async () => {
  const { api, sent, receive } = openPage();
  const first = api.projects.get("p1");
  const second = api.sessions.rename("s1", "");
  const third = api.app.openExternal("https://example.com");
  const [one, two, three] = sent.map(({ id }) => id) as [number, number, number];
  receive({ id: two, error: "会话不存在" });
  receive({ id: three, value: undefined });
  receive({ id: one, value: null });
  await expect(second).rejects.toEqual(new Error("会话不存在"));
  expect(await third).toBeUndefined();
  expect(await first).toBeNull();
});

test("every subscription hears its own event until it ends", () => {
  const { api, receive } = openPage();
  const heard: unknown[] = [];
  const listener = (...payload: unknown[]) => heard.push(payload);
  const endFirst = api.on.windowMaximized(listener);
  api.on.windowMaximized(listener);
  api.on.skillsChanged(listener);
  receive({ event: "windowMaximized", payload: true });
  endFirst();
  endFirst();
  receive({ event: "windowMaximized", payload: false });
  receive({ event: "skillsChanged" });
  expect(heard).toEqual([[true], [true], [false], [undefined]]);
});
