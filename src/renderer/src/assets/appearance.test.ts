import { beforeEach, expect, test, vi } from "vitest";
import type { Project } from "../../../shared/types/project.ts";
import { withEdit } from "../../../shared/work/projectEdit.ts";
import { script } from "../api/scriptedApi.ts";
import { characterPrompt } from "../canvas/prompts.ts";
import { characterOf, sampleProject } from "../canvas/sampleProject.ts";
import { useCanvas } from "../canvas/useCanvas.ts";
import { writeIntoAppearance } from "./appearance.ts";

vi.mock("../api/bridge.ts", () => import("../api/scriptedApi.ts"));

/** The core's copy. */
let stored: Project;
/** As a dialog or a panel holds them since it was opened. */
const ling = characterOf("ling", { appearance: "黑发红衣" });
const chen = characterOf("chen", { role: "protagonist" });

beforeEach(() => {
  stored = { ...sampleProject(), characters: [ling, chen] };
  script({
    "projects.get": () => structuredClone(stored),
    "projects.edit": (_, edit) => {
      stored = structuredClone(withEdit(stored, edit) ?? stored);
      return stored;
    },
  });
});

const write = (card: typeof ling) => writeIntoAppearance("p", card.id, characterPrompt(card));
const appearances = ({ characters }: Project) => characters.map(({ appearance }) => appearance);

test("each character gets its prompt once, beside what others stored meanwhile", async () => {
  await useCanvas.getState().load("p");
  stored = { ...stored, characters: [...stored.characters, characterOf("new")] };

  expect([await write(ling), await write(chen), await write(ling)]).toEqual([true, true, true]);
  expect(appearances(stored)).toEqual([
    `黑发红衣\n[三视图提示词] ${characterPrompt(ling)}`,
    `[三视图提示词] ${characterPrompt(chen)}`,
    "",
  ]);
  expect(useCanvas.getState().project).toEqual(stored);
  expect(stored.characters.slice(0, 2).map(characterPrompt)).toEqual(
    [ling, chen].map(characterPrompt),
  );
  // The canvas's assistant is told what its card shows.
  const card = useCanvas.getState().structuralViews.find(({ refId }) => refId === "ling");
  expect(card?.body).toBe("黑发红衣");
});

test("what can't be written is told and changes nothing", async () => {
  const before = stored;
  expect(await write(characterOf("gone"))).toBe(false);
  script({ "projects.get": () => Promise.reject(new Error("断了")) });
  expect(await write(ling)).toBe(false);
  expect(stored).toBe(before);
});
