import { expect, test } from "vitest";
import { PROVIDER_PRESETS } from "../../../../../main/services/settings/providerPresets.ts";
import type { ProviderConfig, ProviderPreset } from "../../../../../shared/types/settings.ts";
import { buildCatalog, channelKindLabel, glyphLetter } from "./channelCatalog.ts";

const preset = (id: string, label: string): ProviderPreset => ({
  ...{ id, label, baseUrl: "", docsUrl: "", models: ["a", "b"] },
});

test("the catalog has one order, and strangers come last by name", () => {
  const strangers = [preset("z", "智普"), preset("a", "阿里")];
  const catalog = buildCatalog([...strangers, ...PROVIDER_PRESETS]);
  expect(catalog.map(({ id }) => id)).toEqual(
    "openai anthropic gemini_openai deepseek zhipu moonshot qwen doubao tencent minimax siliconflow emberquill custom a z".split(
      " ",
    ),
  );
  expect(catalog.at(-1)?.desc).toBe("2 个预置模型 · 需填入你自己的 API Key");
  expect(catalog.at(-4)).toMatchObject({ category: "网关", desc: PROVIDER_PRESETS[0]?.note });
});

test.each([
  ["emberquill", false, "网关"],
  ["deepseek", false, "内置"],
  ["deepseek", true, "自定义"],
  ["custom-loyw3v28", true, "自定义"],
  ["gone", false, "内置"],
])("a channel %s (custom: %s) is of the kind %s", (id, isCustom, kind) => {
  const catalog = buildCatalog(PROVIDER_PRESETS);
  expect(channelKindLabel({ id, isCustom } as ProviderConfig, catalog)).toBe(kind);
});

test("a provider's letter comes from its name without the brackets", () => {
  const labels = ["Kimi（月之暗面）", "砚羽网关（默认）", " 书房", "（无名）"];
  expect(labels.map(glyphLetter)).toEqual(["K", "砚", "书", ""]);
});
