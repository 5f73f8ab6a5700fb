import { expect, test } from "vitest";
import { wholeRecords } from "../../../main/agent/json.ts";
import { parseIdeaPlans } from "./idea/ideaPlans.ts";
import { parseArticleOutput } from "./media/composer/articleReply.ts";
import { parsePromoPlans } from "./promoVideo/plans.ts";
import { parseStoryboard } from "./promoVideo/storyboard.ts";
import { parseCharacterDrafts } from "./scriptWriter/characters/characterDrafts.ts";
import { parseDiagnosisReport } from "./scriptWriter/diagnose/diagnosisReport.ts";
import { cleanDialogueRewrite } from "./scriptWriter/dialogue/cleanDialogueRewrite.ts";
import { parseOutlineEpisodes } from "./scriptWriter/outline/outlineEpisodes.ts";
import { parseSellingScript } from "./selling/script.ts";
import { parseSellingStoryboard } from "./selling/storyboard.ts";

const BLANKS = " ".repeat(150_000);
const LINES = "梗\n".repeat(75_000);
const parseArticle = (reply: string) => parseArticleOutput(reply, "xiaohongshu");

// Models get caught in repeating themselves until their limit. Reading that takes moments, or, with a
// pattern that tries each blank anew, far longer than the limit here while the window stands still.
test.each<[(reply: string) => unknown, string]>([
  [parseIdeaPlans, `## 方案一${BLANKS}。\u2028。`],
  [parseArticle, `好的：${"\n".repeat(150_000)}雨夜`],
  [parseArticle, `标题${" ".repeat(150_000)}雨夜`],
  [parseArticle, `标题${"\n".repeat(150_000)}雨夜`],
  [wholeRecords, `[${BLANKS}雨夜`],
  [parsePromoPlans, `\`\`\`${BLANKS}。`],
  [parseStoryboard, `## 镜头 1\n画面：${LINES}`],
  [parseStoryboard, `## 镜头 1 ${"1".repeat(150_000)}`],
  [parseCharacterDrafts, `### 角色：沈砚\n身份${BLANKS}。`],
  [parseCharacterDrafts, `### 角色：沈砚\n${"定位：—\n".repeat(30_000)}`],
  [parseDiagnosisReport, `结构${BLANKS}。`],
  [parseDiagnosisReport, `结构：${" ".repeat(3000)}。\u2028。`],
  [cleanDialogueRewrite, `雨夜${BLANKS}。`],
  [parseOutlineEpisodes, `## 第 1 集\n梗概${BLANKS}。`],
  [parseSellingScript, `卖点：轻${BLANKS}。`],
  [parseSellingScript, `口播：${LINES}`],
  [parseSellingStoryboard, `|画面|口播|字幕|\n|雨夜${BLANKS}。|`],
])("%o reads a reply that repeats itself", (parse, reply) => {
  const start = process.cpuUsage();
  parse(reply);
  expect(process.cpuUsage(start).user).toBeLessThan(1500_000);
});
