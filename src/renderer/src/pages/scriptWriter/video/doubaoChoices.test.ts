import { expect, test } from "vitest";
import { type DoubaoChoices, doubaoParameters } from "./doubaoChoices.ts";
import { CUSTOM_MODEL } from "./videoChoices.ts";

const PRESET = "Seedance 2.0 Pro";
const own = { model: "我的模型", ratio: "3:4", durationSec: 20 };

test.each<[string, DoubaoChoices, Parameters<typeof doubaoParameters>[1], object]>([
  ["nothing stored", {}, null, { model: "Seedance 2.0 Fast", ratio: "16:9", durationSec: 10 }],
  ["a stored preset", {}, { model: PRESET }, { choice: PRESET, model: PRESET, customModel: "" }],
  [
    "the creator's default model",
    {},
    own,
    { ...own, choice: CUSTOM_MODEL, customModel: "我的模型" },
  ],
  [
    "a choice over it",
    { model: PRESET },
    own,
    { model: PRESET, ratio: "3:4", customModel: "我的模型" },
  ],
  ["an empty name", { model: CUSTOM_MODEL, customModel: " " }, own, { model: "" }],
])("%s", (_, chosen, stored, parameters) => {
  expect(doubaoParameters(chosen, stored)).toMatchObject(parameters);
});
