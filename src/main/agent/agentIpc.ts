import { randomUUID } from "node:crypto";
import { messageName } from "../../shared/contract.ts";
import type { PipelineEvent, PipelineRequest } from "../../shared/types/pipeline.ts";
import { handle } from "../base/handlers.ts";
import { pushToRenderer } from "../base/push.ts";
import { answerChat } from "./chat/chatAgent.ts";
import { keepRepliesOnQuit, stopReply } from "./chat/repliesUnderWay.ts";
import { cancelPipeline, keepRunsOnQuit, runPipeline } from "./runPipeline.ts";

export function registerAgentIpc(): void {
  handle("pipeline", { run: startPipeline, cancel: cancelPipeline });
  handle("sessions", { chat: answerChat, stopReply });
  keepRepliesOnQuit();
  keepRunsOnQuit();
}

/** Answers at once; the run tells of itself through its events. */
function startPipeline(request: PipelineRequest): { requestId: string } {
  requireRequest(request);
  const requestId = randomUUID();
  const push = (event: PipelineEvent) => pushToRenderer("pipelineEvent", event);
  runPipeline(request, push, undefined, { requestId }).catch((error) =>
    console.error("[agent] 流水线没有正常结束:", error),
  );
  return { requestId };
}

function requireRequest(request: unknown): void {
  if (typeof request !== "object" || request === null) {
    throw parameterError("需要 PipelineRequest 对象。");
  }
  const { kind, projectId } = request as Record<string, unknown>;
  if (typeof kind !== "string" || !kind) throw parameterError("缺少 kind。");
  if (typeof projectId !== "string" || !projectId) throw parameterError("缺少 projectId。");
}

function parameterError(reason: string): Error {
  return new Error(`${messageName("pipeline.run")} 参数错误：${reason}`);
}
