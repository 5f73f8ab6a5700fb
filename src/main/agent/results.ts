import type { PipelineKind, PipelineResult } from "../../shared/types/pipeline.ts";

export function ok(
  kind: PipelineKind,
  text: string,
  message: string,
  extras: Pick<PipelineResult, "patch" | "review"> = {},
): PipelineResult {
  return { kind, ok: true, text, message, ...extras };
}

export function fail(kind: PipelineKind, message: string): PipelineResult {
  return { kind, ok: false, text: "", message };
}
