import { expect, test } from "vitest";
import { composeDoubaoPrompt, composeGatewayPrompt } from "./videoPrompt.ts";

const shot = { visualPrompt: "rain, dark hall", dialogue: "「谁？」\n（停顿）「父亲？」" };
const choices = { model: "", ratio: "16:9", resolution: "1080p", durationSec: 10 };
const TAGS = "【参数】16:9 · 1080p · 10s";

test("a shot's prompt holds what there is of it", () => {
  expect(composeDoubaoPrompt()).toBe("");
  expect(composeDoubaoPrompt({ visualPrompt: " ", dialogue: "走。" })).toBe("台词：走。");
  expect(composeDoubaoPrompt(shot, " 慢一点 ")).toBe(
    "rain, dark hall\n台词：「谁？」\n（停顿）「父亲？」\n慢一点",
  );
});

test("parameters written into a shot twice leave neither old ones nor its dialogue there", () => {
  const write = (prompt: string, ratio: string) =>
    composeGatewayPrompt({ ...choices, ratio, prompt, shot });
  const first = write(composeDoubaoPrompt(shot), "9:16");
  expect(first).toBe("rain, dark hall\n【参数】9:16 · 1080p · 10s");
  // Another channel has parameters of its own.
  const again = composeDoubaoPrompt({ ...shot, visualPrompt: first }, "逆光");
  expect(again).not.toContain("9:16");
  expect(write(again, "16:9")).toBe(`rain, dark hall\n逆光\n${TAGS}`);
});

test.each([
  ["nothing at all", { ...choices }, TAGS],
  ["an empty box, but a shot", { ...choices, shot }, `rain, dark hall\n${TAGS}`],
  [
    "a line that only begins so",
    { ...choices, prompt: "台词：走。快走。", shot: { dialogue: "走。" } },
    `台词：走。快走。\n${TAGS}`,
  ],
])("parameters over %s", (_, input, text) => {
  expect(composeGatewayPrompt(input)).toBe(text);
});
