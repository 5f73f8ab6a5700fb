import { expect, test } from "vitest";
import {
  afterWriting,
  dropText,
  EMPTY_BOX,
  followNode,
  joinPrompt,
  offeredText,
  takeTextBack,
} from "./promptBox.ts";

const typed = (text: string, box = EMPTY_BOX) => ({ ...box, text });

test("texts that selected nodes' prompts replace can be had back, the newest first", () => {
  let box = followNode(typed("雨夜剑冢"), "夜景");
  expect([box.text, offeredText(box)]).toEqual(["夜景", "雨夜剑冢"]);
  box = followNode(followNode(typed("晨雾渡口", box), "晨雾"), "夜景");
  const seen = [1, 2, 3].map(() => {
    box = takeTextBack(box);
    return box.text;
  });
  expect(seen).toEqual(["晨雾渡口", "雨夜剑冢", "晨雾渡口"]);
  expect(offeredText(dropText(box))).toBe("");
  expect(followNode(typed("雨夜剑冢"), " \n").text).toBe("雨夜剑冢");
});

test("a text that stands in a node isn't offered beside the box", () => {
  expect(followNode(afterWriting(typed("雪夜")), "夜景").replaced).toBe("");
});

test("the presets follow the text, once", () => {
  const [a, b] = [{ prompt: "A" }, { prompt: "B" }];
  expect(joinPrompt(" 雨夜剑冢\n", a, b)).toBe("雨夜剑冢, A, B");
  expect(joinPrompt(" ", a, null)).toBe("A");
  expect(joinPrompt("", null, { prompt: "" })).toBe("");
  const written = joinPrompt("雨夜剑冢", { prompt: "电影感布光\n" }, b);
  expect(joinPrompt(written, { prompt: "电影感布光\n" }, b)).toBe(written);
});
