import { expect, test } from "vitest";
import { composePolishPrompt, type PolishOptionId } from "./polishPrompt.ts";

test("emphases keep the table's order, and the text every blank", () => {
  const prompt = (...ids: PolishOptionId[]) => composePolishPrompt("  第一行\n\n", ids);
  expect(prompt("deai", "tight")).toMatch(
    /\n- 更紧凑：.*\n- 修 AI 味：.*\n\n【原文开始】\n {2}第一行\n\n\n【原文结束】/,
  );
  expect(prompt()).toMatch(/【润色侧重】\n- 通用润色：.*\n\n/);
});
