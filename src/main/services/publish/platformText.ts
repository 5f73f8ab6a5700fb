import { cutText } from "../../../shared/text.ts";
import type { PublishDraft, PublishPlatform } from "../../../shared/types/publish.ts";

const TAGS_AT_MOST = 8;
const TITLE_TAG_LENGTH = 12;
const DOUYIN_LENGTH = 500;

type Article = Pick<PublishDraft, "title" | "content" | "note">;

/** What the creator pastes into the platform's own page. */
export function formatForPlatform(article: Article, platform: PublishPlatform): string {
  const { title, content } = article;
  switch (platform) {
    case "xiaohongshu": {
      const tags = tagsOf(article).map((tag) => `#${tag}`);
      return `✨ ${title}\n\n${content}\n\n${tags.join(" ")}`;
    }
    case "douyin":
      return `${title}\n\n${cutText(content, DOUYIN_LENGTH)}`;
    default:
      return `${title}\n\n${content}`;
  }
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
