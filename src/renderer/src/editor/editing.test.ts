import { EditorState, type StateCommand } from "@codemirror/state";
import { expect, test } from "vitest";
import { changeBetween } from "./outsideText.ts";
import { breakLine, joinParagraphs } from "./paragraphs.ts";
import { wordAt } from "./words.ts";

/** "|" stands for the caret. */
function edit(command: StateCommand, text: string): string | null {
  const anchor = text.indexOf("|");
  let state = EditorState.create({ doc: text.replace("|", ""), selection: { anchor } });
  const isDone = command({ state, dispatch: (transaction) => (state = transaction.state) });
  const { head } = state.selection.main;
  const after = state.doc.toString();
  return isDone ? `${after.slice(0, head)}|${after.slice(head)}` : null;
}

test.each<[StateCommand, string, string | null]>([
  [breakLine, "　　雨停了。|他说", "　　雨停了。\n　　|他说"],
  [breakLine, "|　　雨停了。", "\n|　　雨停了。"],
  [breakLine, "雨停了。\n　　|", "雨停了。\n\n　　|"],
  [joinParagraphs, "雨停了。\n　　|他说", "雨停了。|他说"],
  [joinParagraphs, "　　|他说", "|他说"],
  [joinParagraphs, "雨停了。\n|他说", null],
  [joinParagraphs, "雨停了。\n　　他|说", null],
])("%o on %s", (command, before, after) => {
  expect(edit(command, before)).toBe(after);
});

test("a word is found where Chinese writes none apart", () => {
  const state = EditorState.create({ doc: "他说\n雨是在后半夜停的" });
  expect(state.sliceDoc(wordAt(state, 8).from, wordAt(state, 8).to)).toBe("半夜");
  expect(wordAt(EditorState.create({ doc: "" }), 0)).toEqual({ from: 0, to: 0 });
});

test("a text that comes from outside changes no more than it must", () => {
  expect(changeBetween("雨停了。他说", "雨停了。她说")).toEqual({ from: 4, to: 5, insert: "她" });
  expect(changeBetween("好好", "好好好")).toEqual({ from: 2, to: 2, insert: "好" });
});
