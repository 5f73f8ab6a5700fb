import { beforeEach, expect, test, vi } from "vitest";
import type { AppSettings, ProviderConfig } from "../../../../shared/types/settings.ts";
import { calls, script } from "../../api/scriptedApi.ts";
import { changeChannels } from "./changeChannels.ts";
import { makeDefault, removeChannel, switchChannel } from "./channelChanges.ts";
import { useSettings } from "./settings.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const stored = new Map<string, string>();
const page = { theme: "dark" };
vi.stubGlobal("localStorage", {
  setItem: (key: string, value: string) => stored.set(key, value),
});
vi.stubGlobal("document", { documentElement: { dataset: page } });

const saved = { theme: "light", activeModel: "m1" } as AppSettings;
const { load, patch, pickSkillsDir, updateProviders, chooseModel } = useSettings.getState();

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
  expect(await patch({ theme: "light" })).toBe(false);
  expect([page.theme, stored.size, useSettings.getState().settings]).toEqual(["dark", 0, null]);

  script({ "settings.set": () => saved });
  expect(await patch({ activeModel: "m1" })).toBe(true);
  expect([page.theme, stored.size, useSettings.getState().settings]).toEqual(["dark", 0, saved]);

  await patch({ theme: "light" });
  expect([page.theme, stored.get("tm.theme")]).toEqual(["light", "light"]);
});

test("a cancelled folder dialog saves nothing", async () => {
  script({ "app.pickDirectory": () => null });
  expect(await pickSkillsDir()).toBe(false);
  expect(calls).toEqual([["app.pickDirectory"]]);
});

const channel = (id: string, ...models: string[]): ProviderConfig => ({
  ...{ id, label: id, baseUrl: "", apiKey: "key", models },
  ...{ enabled: true, isCustom: true },
});

/** A core that keeps what it is sent, as slowly as it likes. */
function coreWith(first: Partial<AppSettings>) {
  let stored = first as AppSettings;
  script({
    "settings.get": async () => stored,
    "settings.set": async (fields) => {
      stored = { ...stored, ...fields };
      return stored;
    },
  });
  return { read: () => stored };
}

test("channels switched in quick succession all keep their last state", async () => {
  const ids = ["a", "b", "c", "image-1"];
  const core = coreWith({ providers: ids.map((id) => channel(id)) });
  await Promise.all(ids.map((id) => updateProviders(switchChannel(id, false))));
  expect(core.read().providers.map(({ enabled }) => enabled)).toEqual([false, false, false, false]);
});

test("a change that fails tells so and holds up none of the next", async () => {
  script({});
  const failed = updateProviders(switchChannel("a", false));
  await expect(failed).resolves.toBe(false);
  const broken = updateProviders(() => {
    throw new Error("storage refused");
  });
  coreWith({ providers: [channel("a")] });
  await expect(broken).rejects.toThrow("storage refused");
  expect(await updateProviders(switchChannel("a", false))).toBe(true);
});

test("the default's place goes to the channel that answers now, else to the first chat channel", () => {
  const a = { ...channel("a", "a1", "a2"), enabled: false };
  const providers = [channel("image-1"), channel("b", "b1"), a];
  const settings = { providers, activeProviderId: "b", activeModel: "b1" } as AppSettings;
  const [image] = providers;
  expect(removeChannel("a")(settings)).toEqual({ providers: [image, providers[1]] });
  expect(removeChannel("b")(settings)).toEqual({
    ...{ providers: [image, a], activeProviderId: "a", activeModel: "a1" },
  });
  const usable = channel("c", "c1");
  expect(removeChannel("b")({ ...settings, providers: [a, ...providers, usable] })).toMatchObject({
    ...{ activeProviderId: "c", activeModel: "c1" },
  });
  const lastChat = { ...settings, providers: providers.slice(0, 2) };
  expect(removeChannel("b")(lastChat)).toMatchObject({ activeProviderId: null, activeModel: null });
  expect(makeDefault("image-1")(settings)).toMatchObject({ activeModel: null });
  expect(makeDefault("gone")(settings)).toEqual({});
});

test("a chosen model brings its channel along", async () => {
  const providers = [{ ...channel("gateway"), apiKey: "" }, channel("own", "m1", "m2")];
  const core = coreWith({ providers, activeProviderId: "gateway" });
  await chooseModel("m2");
  expect(core.read()).toMatchObject({ activeProviderId: "own", activeModel: "m2" });
});

test("a change tells which model answers from then on, if any does", async () => {
  const providers = [channel("a", "a2"), channel("b")];
  const core = coreWith({ providers, activeProviderId: "a", activeModel: "a1" });
  await load();
  const other = () => ({ activeModel: "a2" });
  expect(await changeChannels(other)).toMatchObject({ nowUsed: "，现在使用模型「a2」" });
  expect(await changeChannels(switchChannel("b", false))).toMatchObject({ nowUsed: "" });
  expect(await changeChannels(switchChannel("a", false))).toMatchObject({ nowUsed: "" });
  expect(core.read().activeModel).toBe("a2");
});
