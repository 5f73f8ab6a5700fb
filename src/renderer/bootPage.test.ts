import { readFileSync } from "node:fs";
import { runInNewContext } from "node:vm";
import { expect, test } from "vitest";

const page = readFileSync(new URL("./index.html", import.meta.url), "utf8");
const bootStep = /<script>([\s\S]*?)<\/script>/.exec(page)?.[1] ?? "";

/** The theme that the first paint has, given what the UI stored before. */
function themeAtBoot(stored: Record<string, string> | "unavailable"): string | undefined {
  const dataset: { theme?: string } = { theme: "dark" };
  runInNewContext(bootStep, {
    document: { documentElement: { dataset } },
    localStorage: {
      getItem(key: string) {
        if (stored === "unavailable") throw new Error("denied");
        return stored[key] ?? null;
      },
    },
  });
  return dataset.theme;
}

const LIGHT_RECORD = '{"theme":"light"}';

test.each([
  ["the last theme", { "tm.theme": "light", "tm.settings:get": '{"theme":"dark"}' }, "light"],
  ["no theme, but stored settings", { "tm.settings:get": LIGHT_RECORD }, "light"],
  ["an empty theme", { "tm.theme": "", "tm.settings:get": LIGHT_RECORD }, "light"],
  ["an unknown theme", { "tm.theme": "Light", "tm.settings:get": LIGHT_RECORD }, "dark"],
  ["settings that don't parse", { "tm.settings:get": "{" }, "dark"],
  ["nothing", {}, "dark"],
  ["no storage", "unavailable" as const, "dark"],
])("the first paint with %s stored", (_, stored, theme) => {
  expect(themeAtBoot(stored)).toBe(theme);
});
