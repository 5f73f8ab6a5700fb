import { keepChatPicture } from "../../base/pictures.ts";

const CAPTION = "!\\[([^\\]\\n]{0,500})\\]\\(";
const PICTURE_DATA = new RegExp(`(${CAPTION})(data:image/[^\\s)]*)`, "g");
/** The reply was cut off in the midst of it. */
const HALF_A_PICTURE = new RegExp(`(${CAPTION})data:image/[^\\s)]*$`);
const PICTURE = new RegExp(`${CAPTION}(?:data:image/|/pictures/chat/)[^)]*\\)`, "g");

/** The reply with its pictures in files beside the chat: there they show, and nobody carries them along. */
export async function withPicturesInFiles(reply: string, sessionId: string): Promise<string> {
  if (!reply.includes("](data:image/")) return reply;
  const text = reply.replace(HALF_A_PICTURE, "$1)");
  const addresses = new Map<string, string>();
  try {
    for (const [, , , data = ""] of text.matchAll(PICTURE_DATA)) {
      addresses.set(data, await keepChatPicture(sessionId, data));
    }
  } catch (error) {
    // The text has them still, and the next look at the chat tries again.
    console.error("[sessions] 回复里的图片没有存上:", error);
  }
  return text.replace(
    PICTURE_DATA,
    (_, start, _caption, data) => start + (addresses.get(data) ?? data),
  );
}

/** What a model reads of a reply with pictures. */
export function withCaptionsOnly(reply: string): string {
  return reply.replace(PICTURE, (_, caption) => (caption ? `（图片：${caption}）` : "（图片）"));
}
