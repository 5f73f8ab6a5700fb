// The words that advertising law takes amiss. The scan advises; it never blocks or rewrites.

const NOT_A_SUPERLATIVE = "近后终初";

const NOT_A_RANKING =
  "次|步|时间|天|章|集|眼|印象|个|位|名|届|批|轮|阶段|视角|人称|季|期|条|张|页|行|段|句|字|层|关|夜|晚|周|月|年|节课";

const BANNED_RULES = [
  { reason: "绝对化用语「最…」", pattern: new RegExp(`最(?![${NOT_A_SUPERLATIVE}])`, "g") },
  {
    reason: "绝对化排名「第一」",
    pattern: new RegExp(
      `(?:全国|全球|世界|全网|行业|销量|口碑|用户|人气)?第一(?!${NOT_A_RANKING})`,
      "g",
    ),
  },
  {
    reason: "广告法高风险词",
    pattern:
      /国家级|世界级|全球级|国际级|顶尖|顶级|极致|至尊|王牌|无敌|完美|百分百|100%|绝对|唯一|独家|首创|首个|首选|史无前例|万能|永久|永不|全网最低|央视上榜|国家免检|销量冠军|领导品牌|领导地位/g,
  },
  {
    reason: "功效 / 收益承诺",
    pattern: /包治|根治|药到病除|零风险|稳赚|保本|无副作用/g,
  },
];

/** What nobody but the creator can check. */
export const BANNED_CHECKLIST = [
  "「最 / 第一 / 国家级 / 顶级 / 唯一 / 100%」等绝对化用语",
  "虚构销量、奖项、用户评价或「央视上榜 / 国家免检」等资质",
  "美妆、食品、保健类承诺疗效或「无副作用 / 根治」",
  "金融类承诺「稳赚 / 保本 / 零风险」",
  "价格与优惠未与商品信息一致，或制造虚假紧迫感",
];

export interface BannedHit {
  word: string;
  index: number;
  length: number;
  reason: string;
}

export interface BannedWordCount {
  word: string;
  count: number;
  reason: string;
}

export interface BannedSegment {
  text: string;
  hit?: BannedHit;
}

/** In the order of the text. Hits that overlap are one, with the reason of the first. */
export function findBannedWords(text = ""): BannedHit[] {
  const found = BANNED_RULES.flatMap(({ pattern, reason }) =>
    Array.from(text.matchAll(pattern), ({ 0: word, index }) => ({
      word,
      index,
      length: word.length,
      reason,
    })),
  ).sort((a, b) => a.index - b.index || b.length - a.length);

  const hits: BannedHit[] = [];
  for (const hit of found) {
    const last = hits.at(-1);
    if (last && hit.index < last.index + last.length) {
      last.length = Math.max(last.length, hit.index + hit.length - last.index);
      last.word = text.slice(last.index, last.index + last.length);
    } else {
      hits.push(hit);
    }
  }
  return hits;
}

/** The most frequent first. */
export function summarizeBannedWords(text = ""): BannedWordCount[] {
  const counts = new Map<string, BannedWordCount>();
  for (const { word, reason } of findBannedWords(text)) {
    const before = counts.get(word);
    if (before) before.count += 1;
    else counts.set(word, { word, count: 1, reason });
  }
  return [...counts.values()].sort((a, b) => b.count - a.count);
}

/** The whole text, cut into what is plain and what was hit. */
export function splitBannedSegments(text = ""): BannedSegment[] {
  const segments: BannedSegment[] = [];
  let end = 0;
  for (const hit of findBannedWords(text)) {
    if (hit.index > end) segments.push({ text: text.slice(end, hit.index) });
    segments.push({ text: hit.word, hit });
    end = hit.index + hit.length;
  }
  if (end < text.length) segments.push({ text: text.slice(end) });
  return segments;
}
