import { NUMERAL } from "../chineseNumbers.ts";
import { linesOf } from "../text.ts";

/** "第一场雪" begins no scene. */
const END = "(?=$|[\\s:：·.．、，,|｜/（()\\[【\\]】*—-])";
const BETWEEN = "[\\s·/，,|｜（(-]";
/** A word of its own: neither 内门 nor "25 日" nor "下午 3 点". */
const TIME =
  "(?:(?<!\\d[\\s/]*)日|夜|晨|昏|黄昏|清晨|早晨|上午|中午|下午|傍晚|晚上|深夜|凌晨|内|外|日内|日外|夜内|夜外|内景|外景)" +
  `${END}(?!\\s*\\d+\\s*[点时])`;

const headingOf = (form: string) => new RegExp(`^[#*【\\[\\s]*${form}`, "i");

/** Where these head two scenes, all else within them is a part of one. */
const NAMED = [`第\\s*${NUMERAL}+\\s*场${END}`, `场(?:景|次)?\\s*${NUMERAL}+${END}`].map(headingOf);

const ACT = `第\\s*${NUMERAL}+\\s*幕${END}`;
/** Heads a part of a story, too: "第一幕：退潮", not "第一幕 第一场". */
const ACT_ALONE = headingOf(`${ACT}(?!.*第\\s*${NUMERAL}+\\s*场)`);

/** An outline tells one so, and the time in it: "1. **第1集**：他接到一单，凌晨，后座没有人。" */
const EPISODE_IN_LIST = `[\\s.．、*]*第\\s*${NUMERAL}+\\s*[集话]`;

/** Each script keeps to one way, and may have lines that look like another. */
const OTHERS = [
  `\\d{1,3}\\s*[-–—]\\s*\\d{1,3}${END}(?:.*${BETWEEN})?${TIME}`,
  `\\d{1,3}(?!\\d|${EPISODE_IN_LIST})\\s*[.．、]?\\s*(?:.*${BETWEEN})?${TIME}`,
  "(?:内景|外景|(?:INT|EXT|I/E)\\.)",
  "场景\\s*[:：]",
  ACT,
].map(headingOf);

/** "3-12": the episode and its scene, whatever follows. */
const EPISODE_AND_SCENE = headingOf("(\\d{1,6})\\s*[-–—]\\s*(\\d{1,6})(?![\\d-])");

const LONGEST_HEADING = 60;

/** The places of the lines that scenes begin with. */
export function sceneHeadings(written: readonly string[]): number[] {
  // Input methods for Chinese have wide digits too.
  const lines = written.map((line) => line.trim().normalize("NFKC"));
  const placesOf = (heading: RegExp) =>
    lines.flatMap((line, place) =>
      line.length <= LONGEST_HEADING && heading.test(line) ? [place] : [],
    );
  const named = longest(NAMED.map(placesOf));
  if (named.length > 1) return named;
  return longest([countedScenes(lines), named, ...OTHERS.map(placesOf)]);
}

/** Whether a text is a script, not a brief or a list that only names scenes. */
export function isScript(text: string): boolean {
  const lines = linesOf(text).filter((line) => line.trim());
  const starts = sceneHeadings(lines).filter((start) => !ACT_ALONE.test(lines[start] ?? ""));
  const written = starts.filter((start, scene) => (starts[scene + 1] ?? lines.length) > start + 1);
  return starts.length > 1 && written.length >= starts.length / 2;
}

interface Row {
  /** Of the episode and scene that the row ends with. */
  number: number;
  place: number;
  before: Row | undefined;
}

/**
 * Three or more numbers in rising order, from the first scene of an episode on. "3-5 个人" between them is
 * none, nor is the list "1-3 章", "4-6 章".
 */
function countedScenes(lines: readonly string[]): number[] {
  /** For each length the row of this length that ends lowest. */
  const rows: Row[] = [];
  for (const [place, line] of lines.entries()) {
    const [, episode, scene] = EPISODE_AND_SCENE.exec(line) ?? [];
    if (!episode) continue;
    const number = Number(episode) * 1e6 + Number(scene);
    const length = rows.findLastIndex((row) => row.number < number) + 1;
    if (length === 0 && Number(scene) !== 1) continue;
    rows[length] = { number, place, before: rows[length - 1] };
  }
  const places: number[] = [];
  for (let row = rows.at(-1); row; row = row.before) places.push(row.place);
  return places.length >= 3 ? places.reverse() : [];
}

const longest = (ways: readonly number[][]) =>
  ways.reduce<number[]>((most, places) => (places.length > most.length ? places : most), []);
