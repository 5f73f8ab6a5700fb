/*
 * Runs findEpisodes on texts that hold one or several episodes and checks which episode numbers it
 * asks the creator about, and what it leaves to the open episode. Projects come from dramaOf;
 * divided turns pasted strings into ranges, makes the call and hands back numbers, parts and own.
 * Numbers count through the whole work, not within a season. Two tests go on to withParts, to see
 * where the parts end up.
 */
import { expect, test } from "vitest";
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { newChapter } from "../../../../../shared/work/newChapter.ts";
import { looksLike, withParts } from "./fillEpisodes.ts";
import { findEpisodes } from "./findEpisodes.ts";

/** A season of a work, each with the texts of its episodes, which are all planned. */
function dramaOf(...seasons: string[][]): Project {
  // Order starts at 1 again in each season, as the tests of a second season need. Titles are there
  // for three seasons at most, and inSeason looks for them in the text.
  const volumes = seasons.map((texts, at) => ({
    id: `${at}`,
    title: `第${"一二三"[at]}季`,
    chapters: texts.map((content, place) =>
      newChapter({
        id: `${at}-${place}`,
        title: "归岛",
        order: place + 1,
        content,
        synopsis: "他回来了。",
      }),
    ),
  }));
  const target = { chaptersPerVolume: 2 };
  return { kind: "short_drama", premise: "", target, volumes } as unknown as Project;
}

/**
 * The cast hides that a season without episodes gives undefined, so open one that has some.
 */
const openIn = (project: Project, season = 0) => project.volumes[season]?.chapters[0] as Chapter;

/** `pasted`: what came into the script at once. */
function divided(script: string, project: Project, open = openIn(project), ...pasted: string[]) {
  const pastes = pasted.map((each) => {
    // The first occurrence counts, so a pasted piece must not stand earlier in the script as well.
    const start = script.indexOf(each);
    return { start, end: start + each.length };
  });
  const { parts, own } = findEpisodes(script, pastes, project, open);
  return { numbers: parts.map(({ number }) => number), parts, own };
}

/**
 * 84 characters, well within LONGEST_CORRECTION, so that a plan for the open episode alone is
 * still asked about.
 */
const STORY = "他把车开到码头，弟弟不见了。".repeat(6);
/**
 * 260 characters of dialogue: a line on the next episode stays below a tenth of that, and
 * withoutMentions drops it.
 */
const TALK = "沈砚：谁？\n老周：是我。\n".repeat(20);

test.each([
  [
    "its script, whatever it says of the next one",
    `第1集 归岛\n${TALK}\n下集预告\n第2集：船沉了，他不见了。`,
    [],
  ],
  ["its script and the next one's", `第1集 归岛\n${TALK}\n第2集 码头\n${TALK}`, [1, 2]],
  ["another one's script", `好的，这是第2集的剧本：\n第2集 码头\n${TALK}`, [2]],
  ["another one's plan, named in a sentence", `第3集改成这样：\n\n${STORY}`, [3]],
  ["a plan of its own", `第1集 归岛\n${STORY}`, [1]],
  [
    "one of several that is told",
    `第1集 归岛（不动）\n第2集 码头（不动）\n第3集 潮信\n${STORY}`,
    [1, 2, 3],
  ],
])(
  "a text for the open episode goes there, and the creator is asked about any other: %s",
  (_, text, numbers) => {
    // An empty list means that nothing is asked and the text goes to the open episode as it is.
    expect(divided(text, dramaOf(["", "", ""])).numbers).toEqual(numbers);
  },
);

test("what a chat says around a plan stays out of it", () => {
  const project = dramaOf(["", "", ""]);
  const correction = `改好了，更紧张：\n第3集 潮信\n剧情：${STORY}\n钩子：灯灭了。\n\n修改思路\n- 第2集不用动。${STORY}`;
  const [volume] = withParts(project, divided(correction, project).parts, "plan") ?? [];
  expect(volume?.chapters[2]?.synopsis).toBe(`剧情：${STORY}\n钩子：灯灭了。`);
});

const SCRIPT = `第1集 归岛\n第1场 灯塔 夜\n${TALK}第2场 码头 日\n${TALK}老周：灯灭了，我们走，别回头看那座塔，也别出声。`;

const [SECOND, THIRD] = [`第2集 码头\n${STORY}`, `第3集 潮信\n${STORY}`];
/**
 * One line more than is stored, so the script still starts with the stored text and what was typed
 * on has to stay with it.
 */
const WRITTEN_ON = `${SCRIPT}\n沈砚：好。`;

test.each([
  ["below it", `${WRITTEN_ON}\n\n${SECOND}\n${THIRD}`, [`${SECOND}\n${THIRD}`]],
  [
    "at once with it",
    `${WRITTEN_ON}\n\n${SECOND}\n${THIRD}`,
    [`${WRITTEN_ON}\n\n${SECOND}\n${THIRD}`],
  ],
  ["above it", `${SECOND}\n${THIRD}\n\n${WRITTEN_ON}`, [`${SECOND}\n${THIRD}\n`]],
  [
    "piece by piece",
    `${WRITTEN_ON}\n${SECOND}\n${THIRD}`,
    [WRITTEN_ON.slice(9, 99), SECOND, THIRD],
  ],
  ["before the last start", `${SCRIPT}\n\n${SECOND}\n${THIRD}`, []],
])("what is pasted beside the open episode's script leaves that where it is: %s", (_, ...texts) => {
  const [script, pasted] = texts;
  const project = dramaOf([SCRIPT, "", ""]);
  const { parts, own } = divided(script, project, openIn(project), ...pasted);
  // Without a paste, all that stands below the stored text is brought in, so just SCRIPT is left.
  // Pasted at once with the plans, the script is split off as the first part instead.
  expect(own.trim()).toBe(pasted.length > 0 ? WRITTEN_ON : SCRIPT);
  expect(parts).toMatchObject([{ text: SECOND, above: "" }, { text: THIRD }]);
  expect(looksLike(parts)).toBe("plan");
});

// Without the paste, episodes 1 and 3 still stand there. The rest is thus not the open episode's
// alone, and broughtIn falls back to the whole text.
test("an episode pasted into a script of several belongs to that", () => {
  const second = `第2集 码头\n${TALK}`;
  const script = `第1集 归岛\n${TALK}\n${second}\n第3集 潮信\n${TALK}`;
  const project = dramaOf([""]);
  expect(divided(script, project, openIn(project), second).numbers).toEqual([1, 2, 3]);
});

test("scripts may leave out what is written, and nothing else", () => {
  const script = `第1集 归岛\n第1场 灯塔 夜\n${TALK}\n第3集 潮信\n第1场 码头 日\n${TALK}`;
  // Episode 2 is missing from the script. That gap is accepted while hasText finds a text for it,
  // and with blank episodes nothing is found.
  expect(divided(script, dramaOf([TALK, TALK, TALK])).numbers).toEqual([1, 3]);
  expect(divided(script, dramaOf(["", "", ""])).numbers).toEqual([]);
});

const season = (first: number) => `第${first}集 归岛\n${STORY}\n第${first + 1}集 码头\n${STORY}`;

test.each([
  ["counted from 1 while it is open", season(1), 1, [3, 4]],
  ["counted on", season(3), 1, [3, 4]],
  ["named above", `归岛 第二季\n${season(1)}`, 0, [3, 4]],
  ["named by its number", `第2季\n${season(1)}`, 0, [3, 4]],
  ["with its number in each heading", season(1).replace(/第(.)集/g, "S2E$1"), 0, [3, 4]],
  ["of one that isn't there yet", `第三季\n${season(1)}`, 0, [4, 5]],
  ["of the first one", season(1), 0, [1, 2]],
  [
    "more than it has, counted from 1",
    `${season(1)}\n${season(3)}\n${season(5)}`,
    1,
    [3, 4, 5, 6, 7, 8],
  ],
  ["of both", `${season(1)}\n第3集 潮信\n${STORY}`, 1, [1, 2, 3]],
  ["a correction beyond it", `第1集 归岛（不动）\n${season(2)}`, 1, [1, 2, 3]],
])("a second season's outline goes into that season: %s", (_, outline, open, numbers) => {
  // Two episodes, then one: an outline of 1 and 2 for the second season moves by 2 to 3 and 4, and
  // one for a third season by 3 to 4 and 5. An outline of 1 to 3 covers the whole work and stays.
  const project = dramaOf(["", ""], [""]);
  expect(divided(outline, project, openIn(project, open)).numbers).toEqual(numbers);
});

test("the episodes of a season that was only just added go there", () => {
  const project = dramaOf(["", ""], []);
  const { parts } = divided(`归岛 第二季\n${season(1)}`, project);
  const volumes = withParts(project, parts, "plan");
  // The empty season is named in the text, so its episodes become 3 and 4, and the first season
  // keeps its two.
  expect(volumes?.map(({ chapters }) => chapters.length)).toEqual([2, 2]);
});
