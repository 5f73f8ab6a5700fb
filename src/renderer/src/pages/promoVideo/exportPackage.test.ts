import { expect, test } from "vitest";
import { timedEnding } from "../../product/exportFile.ts";
import { normalizeProductProfile } from "../../product/profile.ts";
import { buildPromoExportJson, buildPromoExportMarkdown } from "./exportPackage.ts";
import { parseStoryboard } from "./storyboard.ts";

const now = new Date(2025, 2, 7, 9, 5);
const profile = normalizeProductProfile({ name: "砚", referenceUrl: "https://inkwren.example" });
const promo = {
  profile,
  request: {
    productName: "",
    intro: "",
    sellingPoints: ["轻"],
    audience: "",
    referenceUrl: "",
    ratio: "16:9" as const,
    durationSec: 15 as const,
    styles: [],
  },
  plan: null,
  shots: parseStoryboard("镜头 1：0-3s\n画面：书桌"),
  rawStoryboard: "镜头 1",
};

test("a promo package falls back to the profile and carries a prompt for each shot", () => {
  const markdown = buildPromoExportMarkdown(promo, now);
  expect(markdown).toContain("# 产品宣传片方案 · 砚\n\n> 生成时间：2025-03-07 09:05 ｜");
  expect(markdown).toContain(
    "- 核心卖点：「轻」\n- 目标人群：—\n- 参考链接：https://inkwren.example",
  );
  expect(markdown).toContain("### 镜头 1 ｜ 0-3s\n- 画面：书桌\n");
  expect(markdown).toContain("时长约 3 秒，无平台水印。\n```\n\n## 五、下一步\n1. ");
  const json = JSON.parse(buildPromoExportJson(promo, now));
  expect(json).toMatchObject({ plan: null, exportedAt: now.toISOString() });
  expect(json.storyboard[0].prompt).toContain("画面：书桌");
  expect(json).not.toHaveProperty("rawStoryboard");
  expect(timedEnding("md", now)).toBe("-20250307-0905.md");
});
