import { ATTACHMENT } from "../../../../shared/chatMessages.ts";
import { cutText } from "../../../../shared/text.ts";
import { readTextFile } from "../../browser/readTextFile.ts";

export interface Attachment {
  name: string;
  /** Bytes. */
  size: number;
  /** Only of a file taken as text. */
  text?: string;
}

export const MOST_FILES = 6;
const MOST_BYTES = 4 * 1024 * 1024;
const TEXT_PER_FILE = 20_000;
const GOES_ON = `\n（这个附件较长，只附上了前 ${TEXT_PER_FILE.toLocaleString("en-US")} 字，后面还有。）`;
const MESSAGE_LENGTH = 60_000;

const TEXT_FILE =
  /\.(txt|md|markdown|json|csv|tsv|log|yml|yaml|xml|htm|html|js|ts|tsx|jsx|py|java|c|h|cpp|go|rs|sql)$/i;

/**
 * Reads the files of one pick, one after the other. Fails when one can't be read; files that are too
 * large are named to `onTooLarge` and left out.
 */
export async function readPickedFiles(
  files: Iterable<File>,
  onTooLarge: (name: string) => void,
): Promise<Attachment[]> {
  const read: Attachment[] = [];
  for (const file of [...files].slice(0, MOST_FILES)) {
    const { name, size, type } = file;
    if (size > MOST_BYTES) {
      onTooLarge(name);
    } else if (TEXT_FILE.test(name) || type.startsWith("text/")) {
      read.push({ name, size, text: await readTextFile(file) });
    } else {
      read.push({ name, size });
    }
  }
  return read;
}

/** Files already attached win over new ones. */
export function withAttachments(attached: Attachment[], added: Attachment[]): Attachment[] {
  return [...attached, ...added].slice(0, MOST_FILES);
}

/** The names of those of a pick that found no room beside the files already attached. */
export function leftOut(attached: Attachment[], added: Attachment[], picked: File[]): string[] {
  const room = Math.max(0, MOST_FILES - attached.length);
  return [...added.slice(room), ...picked.slice(MOST_FILES)].map(({ name }) => name);
}

export function sizeLabel(bytes: number): string {
  // Only an empty file has 0 KB.
  return `${Math.max(Math.round(bytes / 1024), bytes > 0 ? 1 : 0)}KB`;
}

/** What is sent: the typed text, whole, then as much of the attachments as there is room for. */
export function buildMessage(typed: string, attachments: Attachment[]): string {
  if (attachments.length === 0) return typed;
  const parts = [typed, ...attachments.map((each) => partsOf(each).join(""))].filter(Boolean);
  return cutText(parts.join("\n\n"), Math.max(MESSAGE_LENGTH, typed.length));
}

/** How much of each attachment's text the message has room for. */
export function sentLengths(typed: string, attachments: Attachment[]): number[] {
  let room = MESSAGE_LENGTH - typed.length;
  return attachments.map((attachment) => {
    const [head, text, end] = partsOf(attachment);
    const sent = Math.min(text.length, Math.max(0, room - 2 - head.length));
    room -= 2 + head.length + text.length + end.length;
    return sent;
  });
}

function partsOf({ name, size, text }: Attachment): [head: string, text: string, end: string] {
  const head = `${ATTACHMENT}${name}】`;
  if (text === undefined) {
    return [`${head}（二进制/图片文件 ${sizeLabel(size)}，已作为参考记录文件名）`, "", ""];
  }
  const sent = cutText(text, TEXT_PER_FILE);
  return [`${head}\n`, sent, sent.length < text.length ? GOES_ON : ""];
}
