import { fittingPart } from "../../../shared/platformLength.ts";
import { cutText } from "../../../shared/text.ts";
import type { PublishDraft, PublishPlatform } from "../../../shared/types/publish.ts";

const TAGS_AT_MOST = 8;
const TITLE_TAG_LENGTH = 12;

type Article = Pick<PublishDraft, "title" | "content" | "note">;

/** What the creator pastes into the platform's own page. */
export function formatForPlatform(article: Article, platform: PublishPlatform): string {
  const { title, content } = article;
  const text = `${title}\n\n${fittingPart(content, platform)}`;
  if (platform !== "xiaohongshu") return text;
  return `✨ ${text}\n\n${tagsOf(article)
    .map((tag) => `#${tag}`)
    .join(" ")}`;
}

function tagsOf({ title, note = "" }: Article): string[] {
  const typed = note.split(/[\s,，]+/).map(withoutMark);
  const tags = typed.filter((tag) => tag !== "").slice(0, TAGS_AT_MOST);
  if (tags.length > 0) return tags;
  const fromTitle = cutText(withoutMark(title.replace(/\s/g, "")), TITLE_TAG_LENGTH);
  return fromTitle ? [fromTitle] : [];
}

/** A tag may be typed with its "#". */
function withoutMark(tag: string): string {
  return tag.replace(/^[#＃]+/, "");
}
