import { beforeEach, expect, test, vi } from "vitest";
import type { CharacterCard, Project } from "../../../../../shared/types/project.ts";
import { withEdit } from "../../../../../shared/work/projectEdit.ts";
import { script } from "../../../api/scriptedApi.ts";
import { readTyped, tellRead } from "../../../stores/typed/typedPlaces.ts";
import { parseCharacterDrafts } from "./characterDrafts.ts";
import { saveCharacters, takeCharactersBack } from "./savedCharacters.ts";

vi.mock("../../../api/bridge.ts", () => import("../../../api/scriptedApi.ts"));

const card = (id: string, name: string, profile: string) => {
  const fields = { aliases: [], role: "protagonist", appearance: "白衣" };
  return { id, name, profile, ...fields } as unknown as CharacterCard;
};
/** What the version before this one kept of a work. */
const earlier = [
  { before: card("a", "沈砚", "身份：更夫"), after: card("a", "沈砚", "身份：剑客") },
];

let stored: Project;
script({
  "typed.all": () => ({ "replacedCards/old": earlier }),
  "projects.get": () => stored,
  "projects.edit": (_, edit) => {
    stored = withEdit(stored, edit) ?? stored;
    return stored;
  },
});
await readTyped();
tellRead();

const cards = () => stored.characters.map(({ name, profile }) => `${name} ${profile}`);
const save = (...identities: [name: string, identity: string][]) =>
  saveCharacters(
    stored.id,
    parseCharacterDrafts(
      identities.map(([name, is]) => `### 角色：${name}\n身份：${is}\n定位：主角`).join("\n"),
    ),
  );
const takeBack = () => takeCharactersBack(stored.id);
const edit = (fields: Partial<CharacterCard>) => {
  const [first, ...others] = stored.characters;
  stored = { ...stored, characters: [{ ...first, ...fields } as CharacterCard, ...others] };
};

beforeEach(({ task }) => {
  const characters = [card("a", "沈砚", "身份：守灯人"), card("b", "老周", "身份：船夫")];
  stored = { id: task.id, volumes: [], characters } as unknown as Project;
});

test("through several saves a person's own comes back, and what was added since stays", async () => {
  await save(["沈砚", "渔夫"], ["老周", "盐商"]);
  edit({ appearance: "白衣，佩剑" });
  await save(["沈砚", "船长"]);
  await takeBack();
  expect(cards()).toEqual(["沈砚 身份：守灯人", "老周 身份：盐商"]);
  expect(stored.characters[0]?.appearance).toBe("白衣，佩剑");
  await takeBack();
  expect(cards()).toEqual(["沈砚 身份：守灯人", "老周 身份：船夫"]);
});

test("an own profile comes back over one that was changed since, which is offered in turn", async () => {
  await save(["沈砚", "渔夫"]);
  edit({ profile: "身份：老渔夫" });
  await takeBack();
  expect(cards()[0]).toBe("沈砚 身份：守灯人");
  await save(["沈砚", "船长"]);
  for (const profile of ["守灯人", "老渔夫", "船长"]) {
    await takeBack();
    expect(cards()[0]).toBe(`沈砚 身份：${profile}`);
  }
});

test("a card that was deleted since comes back, from an older version's list too", async () => {
  stored = { ...stored, id: "old", characters: [] };
  await takeBack();
  expect(cards()).toEqual(["沈砚 身份：更夫"]);
  await expect(takeBack()).rejects.toThrow("已经不在了");
});
