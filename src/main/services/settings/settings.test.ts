import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import type { AppSettings, ProviderConfig } from "../../../shared/types/settings.ts";
import { newDataRoot, startTestCore } from "../../testing/testCore.ts";
import { setSettings } from "./settings.ts";

const GATEWAY = {
  id: "emberquill",
  label: "砚羽网关（默认）",
  baseUrl: expect.stringMatching(/^https:\/\/[^/]+\/v1$/),
  apiKey: "",
  models: [],
  enabled: true,
  isCustom: false,
};

function channel(id: string, apiKey: string): ProviderConfig {
  const baseUrl = "https://models.example/v1";
  return { id, label: id, baseUrl, apiKey, models: ["m"], enabled: true, isCustom: true };
}

function writeSettingsFile(root: string, text: string): string {
  mkdirSync(join(root, "data"), { recursive: true });
  const path = join(root, "data", "settings.json");
  writeFileSync(path, text);
  return path;
}

const keysOf = (settings: AppSettings) => settings.providers.map(({ apiKey }) => apiKey);

afterEach(() => {
  vi.useRealTimers();
});

test("the first start answers the defaults and writes nothing", async () => {
  const core = await startTestCore();
  expect(await core.invoke("settings.get")).toMatchObject({
    providers: [GATEWAY],
    activeProviderId: "emberquill",
    activeModel: null,
    skillsDir: core.path(".agents", "skills"),
    theme: "dark",
    temperature: 0.7,
  });
  expect(existsSync(core.path("data", "settings.json"))).toBe(false);
});

test("a patch replaces the fields it names and no others", async () => {
  const core = await startTestCore();
  const providers = [channel("mine", "")];
  await core.invoke("settings.set", { providers, temperature: 0, unknownField: 1 } as object);
  const changed = await core.invoke("settings.set", { theme: "light", providers: undefined });
  expect(changed).toMatchObject({ providers, temperature: 0, theme: "light", unknownField: 1 });

  const emptied = await core.invoke("settings.set", { providers: [], activeProviderId: null });
  expect(emptied).toMatchObject({ providers: [GATEWAY], activeProviderId: "emberquill" });
});

test("a skills folder that is no name gives way to the standard one", async () => {
  const core = await startTestCore();
  const standard = core.path(".agents", "skills");
  for (const [skillsDir, expected] of [
    ["", standard],
    [5, standard],
    ["  ", "  "],
  ]) {
    const settings = await core.invoke("settings.set", { skillsDir } as Partial<AppSettings>);
    expect(settings.skillsDir).toBe(expected);
  }
});

test("the standard skills folder follows the home folder", async () => {
  const root = newDataRoot();
  const elsewhere = join(root, "home", "other", ".agents", "skills");
  const file = writeSettingsFile(root, JSON.stringify({ skillsDir: elsewhere }));
  const core = await startTestCore(root);
  const standard = core.path(".agents", "skills");
  expect((await core.invoke("settings.set", { theme: "light" })).skillsDir).toBe(standard);
  await core.quit();
  expect(readFileSync(file, "utf8")).toContain('"skillsDir": ""');

  mkdirSync(elsewhere, { recursive: true });
  writeSettingsFile(root, JSON.stringify({ skillsDir: elsewhere }));
  const { skillsDir } = await (await startTestCore(root)).invoke("settings.get");
  expect(skillsDir).toBe(elsewhere);
});

test("a burst of changes is written once, 300 ms after the last", async () => {
  const core = await startTestCore();
  const file = core.path("data", "settings.json");
  vi.useFakeTimers();
  for (const profileName of ["甲", "乙", "丙"]) {
    vi.advanceTimersByTime(100);
    setSettings({ profileName });
  }
  vi.advanceTimersByTime(299);
  expect(existsSync(file)).toBe(false);
  vi.advanceTimersByTime(1);
  expect(core.readJson("data", "settings.json")).toMatchObject({ profileName: "丙" });
});

test("keys are sealed in the file, also those that an older file holds in the clear", async () => {
  const root = newDataRoot();
  const ring = randomBytes(32);
  const file = writeSettingsFile(root, JSON.stringify({ providers: [channel("old", "sk-old")] }));
  const first = await startTestCore(root, ring);
  const { providers } = await first.invoke("settings.get");
  await first.invoke("settings.set", {
    providers: [...providers, channel("new", "sk-new")],
    capcutApiKey: "cc-key",
  });
  await first.quit();

  expect(readFileSync(file, "utf8")).not.toMatch(/sk-|cc-key/);
  const second = await (await startTestCore(root, ring)).invoke("settings.get");
  expect(keysOf(second)).toEqual(["sk-old", "sk-new"]);
  expect(second.capcutApiKey).toBe("cc-key");
  expect(JSON.stringify(second)).not.toContain("Enc");
});

test("without string encryption a key lasts for the run and never reaches the file", async () => {
  const root = newDataRoot();
  const first = await startTestCore(root);
  await first.invoke("settings.set", { providers: [channel("mine", "sk-1")] });
  await first.quit();
  expect(keysOf(await first.invoke("settings.get"))).toEqual(["sk-1"]);
  expect(first.readJson("data", "settings.json")).toMatchObject({ providers: [{ apiKey: "" }] });
  expect(keysOf(await (await startTestCore(root)).invoke("settings.get"))).toEqual([""]);
});

test("a start with a locked key ring keeps the keys that it can't open", async () => {
  const root = newDataRoot();
  const ring = randomBytes(32);
  const first = await startTestCore(root, ring);
  await first.invoke("settings.set", {
    providers: [
      channel("staying", "sk-1"),
      channel("replaced", "sk-2"),
      channel("removed", "sk-3"),
    ],
    capcutApiKey: "cc-key",
  });
  await first.quit();

  const locked = await startTestCore(root);
  const { providers } = await locked.invoke("settings.get");
  expect(keysOf({ providers } as AppSettings)).toEqual(["", "", ""]);
  await locked.invoke("settings.set", {
    providers: [channel("staying", ""), channel("replaced", "x")],
  });
  await locked.invoke("settings.set", {
    providers: [channel("staying", ""), channel("replaced", ""), channel("removed", "")],
  });
  await locked.quit();

  const unlocked = await (await startTestCore(root, ring)).invoke("settings.get");
  expect(keysOf(unlocked)).toEqual(["sk-1", "", ""]);
  expect(unlocked.capcutApiKey).toBe("cc-key");
});

test("two channels under one id keep a key each, also through a start that can't open them", async () => {
  const root = newDataRoot();
  const ring = randomBytes(32);
  const twins = [channel("mine", "sk-1"), channel("mine", "sk-2"), channel("mine-2", "sk-3")];
  writeSettingsFile(root, JSON.stringify({ providers: twins }));
  for (const keyStore of [ring, undefined]) {
    const core = await startTestCore(root, keyStore);
    await core.invoke("settings.set", { theme: "light" });
    await core.quit();
  }
  const { providers } = await (await startTestCore(root, ring)).invoke("settings.get");
  expect(providers.map(({ id, apiKey }) => [id, apiKey])).toEqual([
    ["mine", "sk-1"],
    ["mine-3", "sk-2"],
    ["mine-2", "sk-3"],
  ]);
});

test("a key typed into the file wins over the sealed one beside it", async () => {
  const root = newDataRoot();
  const ring = randomBytes(32);
  const first = await startTestCore(root, ring);
  await first.invoke("settings.set", { providers: [channel("mine", "sk-old")] });
  await first.quit();
  const file = join(root, "data", "settings.json");
  const typed = readFileSync(file, "utf8").replace('"apiKey": ""', '"apiKey": "sk-new"');
  writeFileSync(file, typed);
  for (let start = 0; start < 2; start += 1) {
    const core = await startTestCore(root, ring);
    expect(keysOf(await core.invoke("settings.get"))).toEqual(["sk-new"]);
    await core.invoke("settings.set", { theme: "light" });
    await core.quit();
  }
  expect(readFileSync(file, "utf8")).not.toContain("sk-new");
});

test.each(["{ half a file", "[]", "null"])(
  "unreadable settings are set aside: %s",
  async (text) => {
    const root = newDataRoot();
    const file = writeSettingsFile(root, text);
    writeFileSync(`${file}.damaged`, "from an earlier time");
    const core = await startTestCore(root);
    expect(await core.invoke("settings.get")).toMatchObject({ providers: [GATEWAY] });
    expect(readFileSync(file, "utf8")).toBe(text);
    await core.invoke("settings.set", { theme: "light" });
    await core.quit();
    expect(readFileSync(`${file}.damaged-2`, "utf8")).toBe(text);
    expect(core.readJson("data", "settings.json")).toMatchObject({ theme: "light" });
  },
);

test("a file edited by hand may begin with a mark and lack fields", async () => {
  const root = newDataRoot();
  writeSettingsFile(
    root,
    `\uFEFF{"providers":[null,{"id":"mine","apiKey":"sk-1","models":"m1, m2","enabled":true}]}`,
  );
  const core = await startTestCore(root);
  expect((await core.invoke("settings.get")).providers).toEqual([
    {
      id: "mine",
      label: "",
      baseUrl: "",
      apiKey: "sk-1",
      models: ["m1", "m2"],
      enabled: true,
      isCustom: true,
    },
  ]);
  await core.quit();
});
