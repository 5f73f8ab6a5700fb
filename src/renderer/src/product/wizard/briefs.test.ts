import { expect, test, vi } from "vitest";
import type { StoredReply } from "../../studio/promptRun.ts";
import { normalizeProductProfile } from "../profile.ts";
import { newBriefs } from "./briefs.ts";

vi.mock("../../api/bridge.ts", () => import("../../api/scriptedApi.ts"));

const briefOf = (productName: string, price: string, style = "ugc") => ({
  profile: normalizeProductProfile({ name: productName }),
  form: { productName, price, sellingPoints: [], style },
});
let now = briefOf("面霜", "36.9");
const briefs = newBriefs({ getState: () => now }, [
  ["productName", "商品名"],
  ["price", "价格"],
  ["sellingPoints", "卖点"],
]);
const replyFor = (...product: Parameters<typeof briefOf>) =>
  ({ source: JSON.stringify(briefOf(...product)) }) as StoredReply;

test.each([
  { name: "面霜", price: "39.9 ", told: "39.9 ", changes: [] },
  { name: "面霜", price: "36.9", told: "36.9", changes: ["价格"] },
  { name: "玫瑰面霜", price: "36.9", told: "39.9", changes: ["商品名", "价格"] },
  { name: "", price: "36.9", told: "39.9", changes: ["商品名", "价格"] },
])("面霜 for 39.9, $name for $price in the form", ({ name, price, told, changes }) => {
  now = briefOf(name, price, "drama");
  const script = replyFor("面霜", "39.9");
  expect(briefs.briefOf(script)).toEqual(briefOf("面霜", told, "drama"));
  expect(briefs.changesSince(script)).toEqual(changes);
  const board = { source: briefs.source(script) } as StoredReply;
  expect(briefs.changesSince(board)).toEqual(changes);
  expect(briefs.changesSince({ source: briefs.source() } as StoredReply)).toEqual([]);
  expect(briefs.areForOneProduct(script, board)).toBe(true);
  expect(briefs.areForOneProduct(replyFor("身体乳", "59"), board)).toBe(false);
  // What was made of it goes on as it was asked for.
  now = briefOf("身体乳", "59", "drama");
  expect(briefs.briefOf(board)).toEqual(briefOf("面霜", told, "drama"));
});

test("a reply of an earlier version, which has no source, is one of the form's product", () => {
  const old = { source: "" } as StoredReply;
  expect(briefs.briefOf(old)).toEqual(now);
  expect(briefs.changesSince(old)).toEqual([]);
});
