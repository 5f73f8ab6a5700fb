import type { PipelineStage } from "../../shared/types/pipeline.ts";
import type { Send } from "./run.ts";

const SILENT_MS = 1000;
const INTERVAL_MS = 500;
/** As many characters take the bar half of the way to the next step. */
const HALF_WAY = 2000;

interface AskingStep {
  stage: PipelineStage;
  at: number;
  /** Where the next step begins. */
  until: number;
  label: string;
  extras?: Pick<Parameters<Send>[3] & object, "detail" | "level">;
}

/**
 * Reports the step in which the model is asked. What it returns hears how much of the reply has come, and
 * tells it.
 */
export function sendAsking(
  send: Send,
  { stage, at, until, label, extras = {} }: AskingStep,
): (length: number) => void {
  send(stage, at, label, extras);
  let quietUntil = performance.now() + SILENT_MS;
  let last = 0;
  let isAgain = false;
  return (length) => {
    isAgain ||= length < last;
    last = length;
    const now = performance.now();
    if (now < quietUntil) return;
    quietUntil = now + INTERVAL_MS;
    const grown = `${isAgain ? "连接中断过，正在重写 · " : ""}已写 ${length.toLocaleString("en-US")} 字`;
    send(stage, at + ((until - at) * length) / (length + HALF_WAY), label, {
      ...extras,
      detail: extras.detail ? `${grown}\n${extras.detail}` : grown,
    });
  };
}
