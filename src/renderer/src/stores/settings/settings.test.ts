import { beforeEach, expect, test, vi } from "vitest";
import type { AppSettings } from "../../../../shared/types/settings.ts";
import { calls, script } from "../../api/scriptedApi.ts";
import { useSettings } from "./settings.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const stored = new Map<string, string>();
const page = { theme: "dark" };
vi.stubGlobal("localStorage", {
  setItem: (key: string, value: string) => stored.set(key, value),
});
vi.stubGlobal("document", { documentElement: { dataset: page } });

const saved = { theme: "light", activeModel: "m1" } as AppSettings;
const { load, patch, pickSkillsDir } = useSettings.getState();

beforeEach(() => {
  stored.clear();
  page.theme = "dark";
  useSettings.setState(useSettings.getInitialState(), true);
});

test("loading applies the stored theme and leaves the next start's alone", async () => {
  script({ "settings.get": () => saved, "settings.listPresets": () => [] });
  await load();
  expect(page.theme).toBe("light");
  expect(stored.size).toBe(0);
  expect(useSettings.getState()).toMatchObject({ settings: saved, loading: false });
});

test("a saved theme is applied and remembered; a failed save changes nothing", async () => {
  script({});
  await patch({ theme: "light" });
  expect([page.theme, stored.size, useSettings.getState().settings]).toEqual(["dark", 0, null]);

  script({ "settings.set": () => saved });
  await patch({ activeModel: "m1" });
  expect([page.theme, stored.size, useSettings.getState().settings]).toEqual(["dark", 0, saved]);

  await patch({ theme: "light" });
  expect([page.theme, stored.get("tm.theme")]).toEqual(["light", "light"]);
});

test("a cancelled folder dialog saves nothing", async () => {
  script({ "app.pickDirectory": () => null });
  await pickSkillsDir();
  expect(calls).toEqual([["app.pickDirectory"]]);
});
