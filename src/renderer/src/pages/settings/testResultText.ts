import type { TestProviderResult } from "../../../../shared/types/settings.ts";

/** One line on how a connectivity test went. */
export function testResultText({ message, latencyMs, modelSample }: TestProviderResult): string {
  return [message, latencyMs && `${latencyMs}ms`, modelSample && `示例：${modelSample}`]
    .filter(Boolean)
    .join(" · ");
}
