import { messageOf } from "../../shared/messageOf.ts";

const results: string[] = [];
let failed = 0;

/** Records one line of the report. */
export function check(name: string, ok: boolean, detail = ""): void {
  results.push(`${ok ? "PASS" : "FAIL"}  ${name}${detail && ` — ${detail}`}`);
  if (!ok) failed += 1;
}

/** The same for a step that may throw: then the reason is the detail. */
export async function checkStep(
  name: string,
  step: () => Promise<[ok: boolean, detail: string]>,
): Promise<void> {
  try {
    check(name, ...(await step()));
  } catch (error) {
    check(name, false, messageOf(error));
  }
}

export function report(): { text: string; failed: number } {
  const text = [
    "[SMOKE] Inkwren 冒烟结果",
    ...results.map((line) => `  ${line}`),
    `[SMOKE] 完成：${results.length} 项，失败 ${failed}`,
    "",
  ].join("\n");
  return { text, failed };
}
