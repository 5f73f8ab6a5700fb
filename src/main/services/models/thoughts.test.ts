import { expect, test } from "vitest";
import { answerReader, withoutThoughts } from "./thoughts.ts";

test.each([
  ["a thought", "<think>想 <b>\n</think>\n\n　　夜雨", "夜雨"],
  ["an empty one and another", " <think></think><think>再想</think>夜雨", "夜雨"],
  ["a thought without end", "<think>想", ""],
  ["the tag in the middle", "他写下 <think>想</think>。", "他写下 <think>想</think>。"],
  ["another tag", "<thinker>夜雨", "<thinker>夜雨"],
  ["a text that ends like a beginning tag", "\n<thi", "\n<thi"],
  ["blanks before the text", "　　夜雨\n", "　　夜雨\n"],
])("%s, whole and character by character", (_, reply, answer) => {
  expect(withoutThoughts(reply)).toBe(answer);
  const reader = answerReader();
  expect([...reply].map(reader.take).join("") + reader.end()).toBe(answer);
});

test("a thought whose opening tag was left out is known once the reply is whole", () => {
  expect(withoutThoughts("先想\n</think>\n\n夜雨")).toBe("夜雨");
});
