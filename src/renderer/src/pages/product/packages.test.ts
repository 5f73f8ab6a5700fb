import { expect, test } from "vitest";
import { buildPromoExportJson, buildPromoExportMarkdown } from "../promoVideo/exportPackage.ts";
import { parseStoryboard } from "../promoVideo/storyboard.ts";
import { buildSellingExportJson, buildSellingExportMarkdown } from "../selling/exportPackage.ts";
import { parseSellingScript } from "../selling/script.ts";
import { parseSellingStoryboard } from "../selling/storyboard.ts";
import { exportFileName } from "./exportFile.ts";
import { normalizeProductProfile } from "./profile.ts";

const now = new Date(2025, 2, 7, 9, 5);
const profile = normalizeProductProfile({ name: "砚", referenceUrl: "https://inkwren.example" });
const facts = { productName: "", sellingPoints: ["轻"], audience: "" };

const promo = {
  profile,
  request: {
    ...facts,
    intro: "",
    referenceUrl: "",
    ratio: "16:9" as const,
    durationSec: 15 as const,
    styles: [],
  },
  plan: null,
  shots: parseStoryboard("镜头 1：0-3s\n画面：书桌"),
  rawStoryboard: "镜头 1",
};

const selling = {
  profile,
  request: {
    ...facts,
    price: "",
    platform: "douyin" as const,
    style: "ugc" as const,
    imageCount: 2,
  },
  script: parseSellingScript("钩子：最好\n字幕：最新"),
  shots: parseSellingStoryboard("镜头 1：0-3s\n画面：书桌|灯\n台灯\n商品锁定：黑色"),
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
  expect(exportFileName("inkwren-promo-砚", "md", now)).toBe("inkwren-promo-砚-20250307-0905.md");
});

test("a selling package lists the risky words and keeps the table whole", () => {
  const markdown = buildSellingExportMarkdown(selling, now);
  expect(markdown).toContain("- 「最」×2：绝对化用语「最…」");
  expect(markdown).toContain(
    "| 1 | 0-3s | 书桌\\|灯 台灯 | — | — | 黑色 |\n\n### 镜头 1 ｜ 0-3s\n",
  );
  expect(markdown).toContain("- 商品名：—\n");
});

test("a reply without shots is exported whole and scanned too", () => {
  const rawStoryboard = " 全网最低价\n```json\n{}\n```\n后文 ";
  const markdown = buildSellingExportMarkdown(
    { ...selling, script: null, shots: [], rawStoryboard },
    now,
  );
  expect(markdown).toContain(`\n\`\`\`\`text\n${rawStoryboard.trim()}\n\`\`\`\`\n`);
  expect(markdown).toContain("- 「全网最低」×1：");
  const json = JSON.parse(
    buildSellingExportJson({ ...selling, script: null, shots: [], rawStoryboard }),
  );
  expect(json.compliance.passed).toBe(false);
  expect(json.rawStoryboard).toBe(rawStoryboard.trim());
});
