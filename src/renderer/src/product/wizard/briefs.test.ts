import { expect, test, vi } from "vitest";
import { promptRun, type StoredReply } from "../../studio/promptRun.ts";
import { joinProductNames, withNewName } from "../currentProduct.ts";
import { normalizeProductProfile } from "../profile.ts";
import { newBriefs } from "./briefs.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const briefOf = (productName: string, intro: string) => ({
  profile: normalizeProductProfile(null),
  form: { productName, intro },
});
const replyFor = (...product: [name: string, intro: string]) =>
  ({ source: JSON.stringify(briefOf(...product)) }) as StoredReply;

test("a product is told by its name, and one without by what the form says of it", () => {
  const { areForOneProduct } = newBriefs(
    { getState: () => briefOf("", "") },
    [],
    ["productName", "intro"],
  );
  const light = replyFor("", "一盏台灯");
  expect(areForOneProduct(light, replyFor("", "一盏台灯 "))).toBe(true);
  expect(areForOneProduct(light, replyFor("", "一只背包"))).toBe(false);
  expect(areForOneProduct(replyFor("台灯", "亮"), replyFor("台灯", "更亮"))).toBe(true);
});

test("a product that has its first name again is called so", () => {
  joinProductNames(["台灯", "夜灯"]);
  const form = briefOf("台灯", "亮");
  const briefs = newBriefs({ getState: () => form }, [], ["productName", "intro"]);
  for (const name of ["台灯", "夜灯"]) {
    const reply = replyFor(name, "亮");
    expect(briefs.briefOf(reply).form.productName).toBe("台灯");
    expect(briefs.isOutdated(reply)).toBe(false);
  }
});

test("a script that takes the new values over leaves the storyboard of earlier ones alone", () => {
  const [script, board] = ["script", "board"].map((run) => promptRun(run).state);
  script?.setState({ reply: replyFor("背包", "大") });
  board?.setState({ reply: replyFor("背包", "小") });
  const form = briefOf("背包", "更大");
  const { takeForm, isOutdated } = newBriefs(
    { getState: () => form },
    ["script", "board"],
    ["productName", "intro"],
  );
  takeForm(replyFor("背包", "大"));
  expect([script, board].map((run) => isOutdated(run?.getState().reply ?? null))).toEqual([
    false,
    true,
  ]);
});

test.each([
  ["云秀", "云岫", "「云秀」，云秀人的茶。", "「云岫」，云岫人的茶。"],
  ["云岫", "云岫山茶", "云岫和云岫山茶", "云岫山茶和云岫山茶"],
  ["云岫山茶", "云岫", "云岫和云岫山茶", "云岫和云岫"],
  ["茶", "云岫", "一杯茶", "一杯茶"],
  ["Ink", "Inkwren", "Ink、Inkwell、Inkwren", "Inkwren、Inkwell、Inkwren"],
])("%s is called %s now", (name, newName, text, renamed) => {
  expect(withNewName(text, name, newName)).toBe(renamed);
});
