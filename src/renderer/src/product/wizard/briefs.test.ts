import { expect, test, vi } from "vitest";
import type { KeptReply } from "../../studio/promptRun.ts";
import { normalizeProductProfile } from "../profile.ts";
import { newBriefs } from "./briefs.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const briefOf = (productName: string, intro: string) => ({
  profile: normalizeProductProfile(null),
  form: { productName, intro },
});
const replyFor = (...product: [name: string, intro: string]) =>
  ({ source: JSON.stringify(briefOf(...product)) }) as KeptReply;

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
