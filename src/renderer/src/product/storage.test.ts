import { beforeEach, expect, test, vi } from "vitest";
import {
  appendProductOutput,
  loadProductOutputs,
  PRODUCT_OUTPUTS_KEY,
  removeProductOutput,
} from "./outputs.ts";
import { loadProductProfile, PRODUCT_PROFILE_KEY, saveProductProfile } from "./profile.ts";

const stored = new Map<string, string>();
const storage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
};

beforeEach(() => {
  stored.clear();
  vi.stubGlobal("localStorage", storage);
});

const reply = (content: string) => appendProductOutput({ kind: "promo", title: "", content });

test.each(["", "{", "null", "[]", "42", '"a"'])("a stored %j is no profile", (text) => {
  stored.set(PRODUCT_PROFILE_KEY, text);
  expect(loadProductProfile()).toMatchObject({ name: "", sellingPoints: [], updatedAt: "" });
});

test("a profile is trimmed, then cut, and keeps twelve different points", () => {
  const points = [" a ", "a", "", `${"长".repeat(120)}一`, `${"长".repeat(120)}二`];
  const sellingPoints = [...points, ..."bcdefghijklm"];
  const profile = { ...loadProductProfile(), name: `  ${"名".repeat(100)}`, updatedAt: "x" };
  const saved = saveProductProfile({ ...profile, sellingPoints });
  expect(saved.name).toBe("名".repeat(80));
  expect(saved.sellingPoints).toEqual(["a", "长".repeat(120), ..."bcdefghijk"]);
  expect(saved.updatedAt).toMatch(/^\d{4}-.*Z$/);
  expect(loadProductProfile()).toEqual(saved);
});

test("the five newest replies stay, and what isn't one is left out", () => {
  stored.set(
    PRODUCT_OUTPUTS_KEY,
    JSON.stringify([null, { kind: "video", content: "a" }, { kind: "selling", content: "旧" }]),
  );
  const [old] = loadProductOutputs();
  expect(old).toMatchObject({ id: "po-legacy-1970-01-01T00:00:00.000Z", title: "带货脚本" });
  for (const content of ["一", " ", "二", "三", "四", "五"]) reply(content);
  const contents = () => loadProductOutputs().map(({ content }) => content);
  expect(contents()).toEqual(["五", "四", "三", "二", "一"]);
  removeProductOutput(loadProductOutputs()[1]?.id ?? "");
  expect(contents()).toEqual(["五", "三", "二", "一"]);
});

test("replies from a time when the clock was ahead make room for new ones", () => {
  vi.useFakeTimers({ now: new Date("2099-01-01") });
  for (const content of "一二三四五") reply(content);
  vi.useRealTimers();
  for (const content of "六七") reply(content);
  expect(loadProductOutputs().map(({ content }) => content)).toEqual([..."七六五四三"]);
});

test("without a storage the caller goes on with what it holds", () => {
  vi.stubGlobal("localStorage", undefined);
  expect(saveProductProfile({ ...loadProductProfile(), name: "砚" }).name).toBe("砚");
  expect(reply("一")).toHaveLength(1);
  expect(loadProductOutputs()).toEqual([]);
});
