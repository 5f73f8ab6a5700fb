import { expect, test } from "vitest";
import type { Project, Scene } from "../../../../../shared/types/project.ts";
import { newChapter } from "../../../../../shared/work/newChapter.ts";
import { filmProps } from "../../../stores/projects/filmProps.ts";
import { aggregateScenes } from "./aggregateScenes.ts";
import {
  assetBundleName,
  buildAssetBundle,
  mergeAssetBundle,
  sanitizeAssetBundle,
} from "./assetBundle.ts";
import { EMPTY_FORM, withCharacter, withEntry } from "./newAssets.ts";

const work = (fields: Partial<Project> = {}) =>
  ({
    title: "雪落长安",
    characters: [],
    worldbook: [],
    volumes: [],
    ...fields,
  }) as unknown as Project;
const entries = (...keys: string[]) =>
  keys.map((key, place) => ({ id: `w${place}`, key, content: "" }));

test("scenes of all chapters are one asset for each place and time of day", () => {
  const chapter = (title: string, ...scenes: Partial<Scene>[]) =>
    newChapter({ id: title, title, order: 1, scenes: scenes as Scene[] });
  const chapters = [
    chapter(
      "A",
      { location: "Old House ", timeOfDay: "夜", title: "归来", characterIds: ["c1", "gone"] },
      { location: "old house", timeOfDay: "日" },
    ),
    chapter(
      "B",
      { location: "old house", timeOfDay: "夜", synopsis: "对峙", characterIds: ["c1", "c2"] },
      {},
    ),
  ];
  const characters = [
    { id: "c1", name: "顾晚" },
    { id: "c2", name: "苏瑶" },
  ] as Project["characters"];
  const scenes = aggregateScenes(
    work({ characters, volumes: [{ chapters }] as Project["volumes"] }),
  );
  expect(scenes).toHaveLength(3);
  expect(scenes).toContainEqual({
    key: "old house|夜",
    title: "归来",
    location: "Old House",
    timeOfDay: "夜",
    synopsis: "对峙",
    characterNames: ["顾晚", "苏瑶"],
    count: 2,
    chapterTitles: ["A", "B"],
  });
  expect(scenes).toContainEqual(expect.objectContaining({ title: "未命名场", timeOfDay: "" }));
});

test("a worldbook entry is a prop by its key, once in whatever letter case", () => {
  const keys = [" 青铜令牌 ", "机器人", "场景·兵器库", "令牌A", "令牌a", "", "车辆"];
  const props = filmProps(entries(...keys)).map(({ key }) => key);
  expect(props).toEqual(["青铜令牌", "机器人", "令牌A", "车辆"]);
});

test("a bundle is named after its work and adds nothing to that", () => {
  const project = work({
    title: "谁？/夜",
    characters: withCharacter(work(), { ...EMPTY_FORM, name: "林尘" }),
    worldbook: entries("青铜令牌"),
  });
  const bundle = { ...buildAssetBundle(project), exportedAt: "2024-05-01T23:30:00.000Z" };
  expect(assetBundleName(bundle)).toEqual(["谁？/夜", "-资产-2024-05-01.json"]);
  expect(assetBundleName({ ...bundle, title: "" })[0]).toBe("作品");
  const read = sanitizeAssetBundle(JSON.parse(JSON.stringify(bundle)));
  expect(mergeAssetBundle(project, read)).toEqual({
    characters: project.characters,
    worldbook: project.worldbook,
    addedCharacters: 0,
    addedEntries: 0,
  });
});

test("a damaged bundle brings only what a work can show", () => {
  for (const nothing of [null, 3, "林尘", [{ name: "林尘" }], { characters: "林尘" }]) {
    expect(sanitizeAssetBundle(nothing)).toEqual({ characters: [], worldbook: [] });
  }
  const bundle = sanitizeAssetBundle({
    characters: [
      { name: " 林尘 " },
      { name: 7 },
      null,
      {
        name: " 苏瑶 ",
        id: "c1",
        aliases: ["瑶瑶", null, 3],
        role: { is: "主角" },
        profile: ["冷"],
        appearance: 25,
        variations: ["雪", { id: "v", label: "少年", description: 9 }, { id: "v", label: {} }],
        voice: "低",
      },
      { name: "苏瑶", role: "反派" },
      { name: "顾晚", id: "c1", role: "女一号", aliases: "晚晚" },
    ],
    worldbook: [{ key: "令牌", content: { text: "" }, extra: 1 }, { key: " " }, { key: "令牌" }],
  });
  const merged = mergeAssetBundle(
    work({ characters: withCharacter(work(), { ...EMPTY_FORM, name: "林尘" }) }),
    bundle,
  );
  expect(merged).toMatchObject({ addedCharacters: 2, addedEntries: 1 });
  const [, first, second] = merged.characters;
  expect(first).toEqual({
    id: expect.stringMatching(/^char-imp-/),
    name: "苏瑶",
    aliases: ["瑶瑶"],
    role: "supporting",
    profile: "",
    appearance: "",
    statusNotes: "",
    variations: [
      { id: "v", label: "少年", description: "" },
      { id: expect.stringMatching(/^var-/), label: "", description: "" },
    ],
    voice: "低",
  });
  expect(second).toMatchObject({ name: "顾晚", role: "女一号", aliases: [], variations: [] });
  expect(merged.worldbook).toEqual([
    { id: expect.stringMatching(/^wb-imp-/), key: "令牌", content: "" },
  ]);
});

test("the records of one import have ids of their own", () => {
  const characters = Array.from({ length: 2000 }, (_, place) => ({ name: `路人${place}` }));
  const merged = mergeAssetBundle(work(), { characters, worldbook: [] });
  expect(new Set(merged.characters.map(({ id }) => id)).size).toBe(2000);
});

test("a new character has a name of its own and a variation for each line", () => {
  const form = {
    ...EMPTY_FORM,
    name: " Lin ",
    variations: "落魄期：素色旧大衣\n\n：只有描述\n少年",
  };
  const characters = withCharacter(work(), form);
  expect(characters[0]).toMatchObject({ name: "Lin", role: "protagonist", aliases: [] });
  expect(characters[0]?.variations).toMatchObject([
    { label: "落魄期", description: "素色旧大衣" },
    { label: "变体 2", description: "只有描述" },
    { label: "少年", description: "" },
  ]);
  expect(() => withCharacter({ characters }, form)).toThrow("角色「Lin」已存在");
  expect(withCharacter({ characters }, { ...form, name: "lin" })).toHaveLength(2);
});

test("a new entry's key begins with its kind, once", () => {
  const keyOf = (kind: "场景" | "道具", key: string) =>
    withEntry(work(), kind, { key, content: "" })[0]?.key;
  expect(keyOf("场景", " 旧宅 ")).toBe("场景·旧宅");
  expect(keyOf("场景", "场景·旧宅")).toBe("场景·旧宅");
  expect(keyOf("场景", "道具·令牌")).toBe("场景·道具·令牌");
  const worldbook = entries("场景·hall");
  expect(() => withEntry({ worldbook }, "场景", { key: "Hall", content: "" })).toThrow(
    "词条「场景·Hall」已存在",
  );
});
