import { beforeEach, expect, test, vi } from "vitest";

const stored = new Map<string, string>();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
});

/** The module as a newly opened window has it: with no key in memory. */
async function openWindow() {
  vi.resetModules();
  return import("./videoApiConfig.ts");
}

beforeEach(() => stored.clear());

test.each([
  ["nothing", undefined, {}],
  ["no JSON", "{", {}],
  ["a part, a stranger and a wrong type", '{"ratio":"9:16","next":1,"baseUrl":5}', { next: 1 }],
])("with %s in storage the defaults fill the gaps", async (_, text, fields) => {
  const { loadVideoApiConfig, VIDEO_API_DEFAULT } = await openWindow();
  if (text) stored.set("iw.videoApi", text);
  const ratio = text?.includes("9:16") ? "9:16" : "16:9";
  expect(loadVideoApiConfig()).toEqual({ ...VIDEO_API_DEFAULT, ...fields, ratio });
});

test("the key stays in memory, also one that an older version had stored", async () => {
  stored.set("iw.videoApi", '{"apiKey":"old key"}');
  const first = await openWindow();
  const config = first.loadVideoApiConfig();
  expect(config.apiKey).toBe("old key");
  expect(first.saveVideoApiConfig(config)).toBe(true);
  expect(stored.get("iw.videoApi")).not.toContain("old key");
  expect(first.loadVideoApiConfig().apiKey).toBe("old key");
  expect((await openWindow()).loadVideoApiConfig().apiKey).toBe("");
});
