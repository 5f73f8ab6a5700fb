import { greetingIn } from "../../../../shared/smallTalk.ts";
import { cleanLine, linesOf, withPlainBreaks } from "../../../../shared/text.ts";
import type { ProjectInit, ProjectKind } from "../../../../shared/types/project.ts";
import { chapterNumber } from "../../../../shared/work/chapterHeading.ts";
import { episodeParts, hasWords } from "../../../../shared/work/episodeParts.ts";
import { isScript, sceneHeadings } from "../../../../shared/work/sceneHeadings.ts";

const TITLE_LENGTH = 16;
const EPISODE_NUMBER = chapterNumber("[集话]");
const MARK = /^(?:[，。！？；：、…—]|[,.!?;:](?:\s|$))/;
const LABELLED_TITLE = /^(?:剧名|片名|书名|作品名)\s*[：:]\s*(.+)/;
/** "# 短剧：归岛" */
const BEFORE_TITLE = /^#*\s*(?:(?:短剧|漫剧|小说)\s*[：:]\s*)?/;
/** "参考《潮信》", "类似《潮信》" and "《潮信》风格" name another work. */
const OWN_NAME =
  /(?<!参考|参照|仿照|模仿|借鉴|改编自|类似于?|像)《([^《》]+)》(?!的?风格|式|那样|一样|同款|为灵感)/;
/** "把下面的短剧改编成长篇小说：" or "根据这个大纲写一部小说" */
const WANTS_NOVEL = /(?:成|写一?[部篇本个])[^的，。；：！？\n]{0,6}小说/;
const CLOSING_MARK = /[》」』”’）】]$/;

/** Whether the idea is a script or an outline of episodes. */
const hasEpisodes = (idea: string) => isScript(idea) || episodeParts(idea, 0).length > 2;

function kindOf(idea: string): ProjectKind {
  // Both may talk of novels, and of a long night (漫长).
  if (hasEpisodes(idea) && !isNovelsPlan(idea)) {
    return /漫[剧画]|动漫/.test(idea) ? "comic_drama" : "short_drama";
  }
  if (idea.includes("小说")) return "novel";
  return idea.includes("漫") ? "comic_drama" : "short_drama";
}

/** A novel may be planned in scenes. "改编自小说《潮信》" stands above a script. */
function isNovelsPlan(idea: string): boolean {
  const lines = linesOf(idea);
  const [first] = episodeParts(idea, 0);
  const before = first?.above ?? lines.slice(0, sceneHeadings(lines)[0]).join("\n");
  const isOfNovel = before.includes("小说") && !/改编|剧本|短剧|漫剧/.test(before);
  return isOfNovel || WANTS_NOVEL.test(before);
}

/** Episodes begin with the first one, not always with its own title: "《潮信》第1集 灯塔". */
function titleOf(idea: string): string {
  const lines = linesOf(idea)
    .map((line) => cleanLine(line).replace(BEFORE_TITLE, ""))
    .filter(hasWords);
  const greeting = lines.slice(0, greetingIn(lines));
  const [, named] = OWN_NAME.exec(greeting.join("")) ?? [];
  if (named) return named;
  const line = withoutBrackets(lines[greeting.length] ?? "");
  const [, labelled] = LABELLED_TITLE.exec(line) ?? [];
  // "剧名：《落槌》（12集）"
  if (labelled) return labelled.replace(/^《([^《》]+)》.*/, "$1");
  const [number] = EPISODE_NUMBER.exec(line) ?? [];
  if (!number || !hasEpisodes(idea)) return line;
  const [, title] = /《([^》]+)》/.exec(number) ?? [];
  return title || line.slice(number.length).replace(/^[^\p{L}\p{N}《]+/u, "") || line;
}

/** Wherever a title is named, it gets these. */
const withoutBrackets = (title: string) => title.replace(/^《([^《》]+)》$/, "$1");

/** A line that is too long ends at the last mark that leaves it short enough, else at a word's end. */
function shortTitle(line: string): string {
  if (line.length <= TITLE_LENGTH) return line;
  for (let end = TITLE_LENGTH; end > 0; end -= 1) {
    const start = line.slice(0, end);
    const isAtMark = MARK.test(line.slice(end)) && !MARK.test(line.slice(end - 1));
    if (isAtMark || CLOSING_MARK.test(start)) return withoutBrackets(start);
  }
  // Made only here: the first use of `Intl` would hold up the home page, which is the first one shown.
  const words = new Intl.Segmenter("zh", { granularity: "word" });
  const end = words.segment(line).containing(TITLE_LENGTH)?.index;
  return line.slice(0, end || TITLE_LENGTH).trimEnd();
}

/** The project that a trimmed idea starts. */
export function projectFromIdea(typed: string): ProjectInit {
  const idea = withPlainBreaks(typed);
  const kind = kindOf(idea);
  return {
    kind,
    title: shortTitle(titleOf(idea)),
    premise: idea,
    target: {
      volumes: 1,
      chaptersPerVolume: kind === "novel" ? 12 : 6,
      wordsPerChapter: 2400,
      episodeMinutes: 2,
    },
  };
}
