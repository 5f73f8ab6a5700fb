import { expect, test, vi } from "vitest";
import type { Project } from "../../../../../shared/types/project.ts";
import { withEdit } from "../../../../../shared/work/projectEdit.ts";
import { script } from "../../../api/scriptedApi.ts";
import { parseCharacterDrafts } from "./characterDrafts.ts";
import { saveCharacters, takeCharactersBack } from "./savedCharacters.ts";

vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));

test("a card comes back with what was added to it since it was replaced", async () => {
  const card = { id: "a", name: "沈砚", aliases: [], role: "protagonist", appearance: "白衣" };
  let stored = {
    id: "w",
    volumes: [],
    characters: [{ ...card, profile: "身份：守灯人" }],
  } as unknown as Project;
  script({
    "projects.get": () => stored,
    "projects.edit": (_, edit) => {
      stored = withEdit(stored, edit) ?? stored;
      return stored;
    },
  });
  await saveCharacters("w", parseCharacterDrafts("### 角色：沈砚\n身份：渔夫\n定位：主角"));
  expect(stored.characters).toMatchObject([{ profile: "身份：渔夫" }]);
  const [now] = stored.characters;
  if (now) stored = { ...stored, characters: [{ ...now, appearance: "白衣，佩剑" }] };
  await saveCharacters("w", parseCharacterDrafts("### 角色：沈砚\n身份：船长\n定位：主角"));
  await takeCharactersBack("w");
  expect(stored.characters).toMatchObject([{ profile: "身份：守灯人", appearance: "白衣，佩剑" }]);
});
