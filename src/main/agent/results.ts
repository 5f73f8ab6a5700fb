import type { PipelineKind, PipelineResult } from "../../shared/types/pipeline.ts";

export function ok(
  kind: PipelineKind,
  text: string,
  message: string,
  { shortfall, ...extras }: Pick<PipelineResult, "patch" | "review" | "shortfall"> = {},
): PipelineResult {
  const result: PipelineResult = { kind, ok: true, text, message, ...extras };
  return shortfall ? { ...result, message: message + shortfall, shortfall } : result;
}

export function fail(kind: PipelineKind, message: string): PipelineResult {
  return { kind, ok: false, text: "", message };
}
