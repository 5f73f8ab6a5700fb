import { expect, test } from "vitest";
import { IDEA_EXAMPLES } from "./ideaExamples.ts";
import { changeIdea, fillIdea, useIdeaForm, wayBackInIdea } from "./ideaForm.ts";
import { composeIdeaPrompt } from "./ideaPrompt.ts";

test("an example never costs the creator's own conditions", () => {
  const [first, second] = IDEA_EXAMPLES;
  if (!first || !second) throw new Error("two examples are needed");
  const topic = () => useIdeaForm.getState().input.topic;
  fillIdea(first.input);
  expect(useIdeaForm.getState().replaced).toEqual([]);

  for (const own of ["一个念头", "又一个念头"]) {
    changeIdea({ topic: own });
    fillIdea(second.input);
    fillIdea(first.input);
  }
  const taken = [1, 2, 3].map(() => {
    wayBackInIdea(useIdeaForm.getState()).onTakeBack();
    return topic();
  });
  expect(taken).toEqual(["又一个念头", "一个念头", "又一个念头"]);
});

test("conditions go into the prompt trimmed, open ones as free", () => {
  const input = { topic: " ", genre: " 悬疑 ", protagonist: "", conflict: "名册", vibe: "" };
  expect(composeIdeaPrompt(input).split("\n").slice(3, 8)).toEqual([
    "【主题】（未填写，可自由发挥）",
    "【题材】悬疑",
    "【主角】（未填写，可自由发挥）",
    "【核心冲突】名册",
    "【想要的感觉】（未填写，可自由发挥）",
  ]);
});
