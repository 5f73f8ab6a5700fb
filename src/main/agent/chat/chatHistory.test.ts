/*
 * Checks which earlier messages `historyOf` lets through to the model. Each case gives the chat so
 * far, the message now asked and the texts expected, in order; roles are not compared.
 */
import { expect, test } from "vitest";
import type { ChatMessage } from "../../../shared/types/session.ts";
import { historyOf } from "./chatHistory.ts";
import { newMessage } from "./notes.ts";

/**
 * The text serves as the id, so two questions with different texts count as separate ones unless
 * `more` links them.
 */
const question = (content: string, more: Partial<ChatMessage> = {}) =>
  newMessage("user", content, { id: content, ...more });
const answer = (content: string, error?: string) =>
  newMessage("assistant", content, error === undefined ? {} : { error });
const asked = question("现在");
/**
 * Its `firstTry` is the id of `first`, so both earlier tries of the same question must drop out
 * when this one is asked.
 */
const again = question("继续", { id: "again", firstTry: "first" });
const broken = answer("先写", "断线");
const first = question("继续", { id: "first" });
/**
 * Shares its key with `first`: once answered it takes that one's place, and while it has only
 * failed the older broken answer stays.
 */
const second = question("继续", { id: "second", firstTry: "first" });
/**
 * Content equal to the error marks a failure before the first word.
 */
const failed = answer("余额不足", "余额不足");

test.each<[string, earlier: ChatMessage[], asked: ChatMessage, sent: string[]]>([
  ["nothing without an answer", [question("一"), failed, question("二")], asked, []],
  [
    "no refused command",
    [question("/续写"), newMessage("assistant", "不行", { refusal: true })],
    asked,
    [],
  ],
  ["a broken-off answer", [first, broken], asked, ["继续", "先写\n\n（回复到这里中断：断线）"]],
  [
    "no earlier try",
    [question("一"), answer("1"), first, broken, second, failed],
    again,
    ["一", "1"],
  ],
  ["the newest try with words", [first, broken, second, answer("好")], asked, ["继续", "好"]],
  [
    "a run's notes as one",
    [question("/续写"), answer("收到"), answer("写好了")],
    asked,
    ["/续写", "收到\n\n写好了"],
  ],
  [
    "a studio's own text alone, however many parts it has",
    [..."01234旁"].flatMap((n) => [question(n, { oneShot: n !== "旁" }), answer(`答${n}`)]),
    question("接着写", { oneShot: true }),
    [..."01234"].flatMap((n) => [n, `答${n}`]),
  ],
  [
    "all that was answered",
    [..."12345"].flatMap((n) => [question(n), answer(`答${n}`), question(`空${n}`)]),
    asked,
    [..."12345"].flatMap((n) => [n, `答${n}`]),
  ],
])("the model gets of a chat %s", (_, earlier, message, sent) => {
  expect(historyOf(earlier, message).map(({ content }) => content)).toEqual(sent);
});
