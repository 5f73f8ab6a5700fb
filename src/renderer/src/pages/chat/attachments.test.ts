/*
 * Checks how picked files become attachments and how these are fitted into a message. The files
 * are real File objects built in memory, so reading, refusing and cutting run as in the app, and
 * the limits are tested at their edges.
 */
import { expect, test } from "vitest";
import {
  buildMessage,
  leftOut,
  readPickedFiles,
  sentLengths,
  withAttachments,
} from "./attachments.ts";

/**
 * Exactly this many bytes are still accepted; one more is refused.
 */
const LIMIT = 4 * 1024 * 1024;

/**
 * A number as content makes a file of that many zero bytes, a string one with that text.
 */
const file = (name: string, content: string | number = "", type = "") =>
  new File([typeof content === "string" ? content : new Uint8Array(content)], name, { type });

async function pick(...files: File[]) {
  const refused: string[] = [];
  const read = await readPickedFiles(files, (name) => refused.push(name));
  return { read, refused };
}

test("text files are read, others only named, and files over 4 MiB refused", async () => {
  const { read, refused } = await pick(
    file("大纲.MD", "# 大纲"),
    file("笔记", "雨夜", "text/plain"),
    file("封面.png", 1536, "image/png"),
    file("刚好.bin", LIMIT),
    file("太大.txt", LIMIT + 1),
  );
  expect(refused).toEqual(["太大.txt"]);
  // The first is recognised by its ending in spite of the capitals, the second, which has no
  // ending, by its type.
  expect(read.map(({ name, text }) => [name, text])).toEqual([
    ["大纲.MD", "# 大纲"],
    ["笔记", "雨夜"],
    ["封面.png", undefined],
    ["刚好.bin", undefined],
  ]);
  // 1536 bytes are 1.5 KB, which is rounded to 2KB.
  expect(buildMessage("请看", read.slice(0, 3))).toBe(
    "请看\n\n【附件：大纲.MD】\n# 大纲\n\n【附件：笔记】\n雨夜\n\n" +
      "【附件：封面.png】（二进制/图片文件 2KB，已作为参考记录文件名）",
  );
});

test("a refused file counts among the six of its pick; files attached already win", async () => {
  const { read } = await pick(
    file("大.txt", LIMIT + 1),
    ...["1", "2", "3", "4", "5", "6"].map((name) => file(name)),
  );
  // The pick is cut to six before sizes are checked: the refused file and "1" to "5". File "6" is
  // never read.
  expect(read.map(({ name }) => name)).toEqual(["1", "2", "3", "4", "5"]);

  const attached = withAttachments(read.slice(0, 4), read.slice(2));
  expect(attached.map(({ name }) => name)).toEqual(["1", "2", "3", "4", "3", "4"]);
  const picked = ["3", "4", "5", "6", "7", "8", "9"].map((name) => file(name));
  // Four attached files leave room for two of the three added, so "5" is left out; "9" is the
  // seventh of the pick.
  expect(leftOut(read.slice(0, 4), read.slice(2), picked)).toEqual(["5", "9"]);
});

test("attachments are cut, never what was typed", () => {
  const long = "字".repeat(70_000);
  const attachment = { name: "a.txt", size: 0, text: long };
  expect(buildMessage(long, [])).toBe(long);
  // The typed text alone exceeds the 60,000 of a message, so the limit rises to its 70,000 and
  // nothing of the attachment fits.
  expect(buildMessage(long, [attachment])).toBe(long);
  expect(buildMessage("看", Array(4).fill(attachment))).toHaveLength(60_000);
  const whole = { ...attachment, text: "字".repeat(20_000) };
  // Exactly 20,000 characters are not cut, so no note follows the text.
  expect(buildMessage("", [whole])).toMatch(/字$/);
  expect(buildMessage("", [attachment])).toMatch(/^【附件：a.txt】\n字{20000}\n（.*后面还有。）$/);
});

test("what doesn't fit into the message is known before it is sent", () => {
  const texts = ["甲", "乙", "丙", "丁"];
  const files = texts.map((char) => ({ name: "a.txt", size: 0, text: char.repeat(30_000) }));
  const message = buildMessage("请看", files);
  // Splitting at a character gives one piece more than there are occurrences.
  const sent = texts.map((char) => message.split(char).length - 1);
  expect(sentLengths("请看", files)).toEqual(sent);
  // Headings and notes use up room too, so the third gets somewhat less than 20,000.
  expect(sent).toEqual([20_000, 20_000, expect.any(Number), 0]);
});
