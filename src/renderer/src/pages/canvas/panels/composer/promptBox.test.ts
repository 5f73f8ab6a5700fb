import { expect, test } from "vitest";
import { afterWriting, EMPTY_BOX, followNode, joinPrompt, takeBack } from "./promptBox.ts";

const typed = (text: string, box = EMPTY_BOX) => ({ ...box, text });

test("typed text that a selected node's prompt replaces can be had back", () => {
  const night = followNode(typed("雨夜剑冢"), "夜景");
  expect(night).toMatchObject({ text: "夜景", replaced: "雨夜剑冢" });
  expect(takeBack(night)).toMatchObject({ text: "雨夜剑冢", replaced: "" });
  expect(followNode(night, "晨雾")).toMatchObject({ text: "晨雾", replaced: "雨夜剑冢" });
  expect(followNode(typed("雨夜剑冢"), " \n").text).toBe("雨夜剑冢");
});

test("a text that a node holds isn't kept beside the box", () => {
  expect(followNode(afterWriting(typed("雪夜")), "夜景").replaced).toBe("");
});

test("the presets follow the text", () => {
  const [a, b] = [{ prompt: "A" }, { prompt: "B" }];
  expect(joinPrompt(" 雨夜剑冢\n", a, b)).toBe("雨夜剑冢, A, B");
  expect(joinPrompt(" ", a, null)).toBe("A");
  expect(joinPrompt("", null, { prompt: "" })).toBe("");
});
