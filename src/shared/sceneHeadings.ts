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

/** "3-12": the episode and its scene. */
const EPISODE_AND_SCENE = new RegExp(`${MARKS}(\\d+)\\s*[-－–—]\\s*(\\d+)${END}`);

const LONGEST_HEADING = 60;

/** The places of the lines that scenes begin with. */
export function sceneHeadings(lines: readonly string[]): number[] {
  const short = lines.flatMap((line, place) =>
    line.trim().length <= LONGEST_HEADING ? [{ line, place }] : [],
  );
  const ways = SCENE_HEADINGS.map((heading) =>
    short.filter(({ line }) => heading.test(line)).map(({ place }) => place),
  );
  return [...ways, countedScenes(short)].reduce((most, way) =>
    way.length > most.length ? way : most,
  );
}

/** Three or more numbers in rising order are headings, whatever follows them. "3-5 个人" between them is none. */
function countedScenes(lines: readonly { line: string; place: number }[]): number[] {
  const longest: { number: number; places: number[] }[] = [];
  for (const { line, place } of lines) {
    const [, episode, scene] = EPISODE_AND_SCENE.exec(line) ?? [];
    if (!episode) continue;
    const number = Number(episode) * 1e6 + Number(scene);
    const before = longest
      .filter((chain) => chain.number < number)
      .reduce<number[]>((most, { places }) => (places.length > most.length ? places : most), []);
    longest.push({ number, places: [...before, place] });
  }
  const [places = []] = longest.map((chain) => chain.places).sort((a, b) => b.length - a.length);
  return places.length >= 3 ? places : [];
}
