const NUMBER = "[\\d一二三四五六七八九十百零〇两]+";
const TIME =
  "(?:日|夜|晨|昏|黄昏|清晨|早晨|上午|中午|下午|傍晚|晚上|深夜|凌晨|内|外|日内|日外|夜内|夜外|内景|外景)";
/** "第一场雪" begins no scene. */
const END = "(?=$|[\\s:：·.．、，,|｜/（(\\[【\\]】*—-])";
const MARKS = "^[#*【\\[\\s]*";

/** How scripts head their scenes. Each keeps to one way, and may have lines that look like another. */
const SCENE_HEADINGS = [
  `第\\s*${NUMBER}\\s*场${END}`,
  `场(?:景|次)?\\s*${NUMBER}${END}`,
  `\\d+\\s*[-－–—]\\s*\\d+${END}.*${TIME}`,
  `\\d+\\s*[.．、]?\\s*(?:.*[\\s·/，,|｜（(-])?${TIME}${END}`,
  `(?:内景|外景|(?:INT|EXT|I/E)\\.)`,
  `场景\\s*[:：]`,
].map((heading) => new RegExp(`${MARKS}${heading}`, "i"));

/** "3-12": the episode and its scene, whatever follows. */
const EPISODE_AND_SCENE = new RegExp(`${MARKS}(\\d+)\\s*[-–—]\\s*(\\d+)(?![\\d-])`);

const LONGEST_HEADING = 60;

/** The places of the lines that scenes begin with. */
export function sceneHeadings(written: readonly string[]): number[] {
  // Input methods for Chinese have wide digits too.
  const lines = written.map((line) => line.normalize("NFKC"));
  const ways = SCENE_HEADINGS.map((heading) =>
    lines.flatMap((line, place) =>
      line.trim().length <= LONGEST_HEADING && heading.test(line) ? [place] : [],
    ),
  );
  return [countedScenes(lines), ...ways].reduce((most, way) =>
    way.length > most.length ? way : most,
  );
}

/**
 * Three or more numbers in rising order, from the first scene of an episode on. "3-5 个人" between them is
 * none, nor is the list "1-3 章", "4-6 章".
 */
function countedScenes(lines: readonly string[]): number[] {
  /** For each number the longest row that ends with it. */
  const rows: { end: number; places: number[] }[] = [];
  for (const [place, line] of lines.entries()) {
    const [, episode, scene] = EPISODE_AND_SCENE.exec(line) ?? [];
    if (!episode) continue;
    const end = Number(episode) * 1e6 + Number(scene);
    const before = longest(rows.filter((row) => row.end < end));
    if (before.length > 0 || Number(scene) === 1) rows.push({ end, places: [...before, place] });
  }
  const places = longest(rows);
  return places.length >= 3 ? places : [];
}

const longest = (rows: readonly { places: number[] }[]) =>
  rows.reduce<number[]>((most, { places }) => (places.length > most.length ? places : most), []);
