import { useState } from "react";
import { isRecord } from "../../../shared/isRecord.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import { api } from "../api/bridge.ts";

interface CallOutcome {
  /** The result as JSON; a tool that failed may have one too. */
  result?: string;
  error?: string;
}

/** The server has answered, and its answer tells that the tool failed. */
function failureIn(result: unknown): CallOutcome {
  const hasFailed = isRecord(result) && result.isError === true;
  return hasFailed ? { error: "工具没有执行成功，原因见下面的结果。" } : {};
}

/** One call at a time. The outcome of the last one stays until the next. */
export function useToolCall(connectorId: string) {
  const [running, setRunning] = useState(false);
  const [outcome, setOutcome] = useState<CallOutcome>({});

  async function call(tool: string, args: unknown) {
    setRunning(true);
    setOutcome({});
    try {
      const answer = await api.mcp.call({ id: connectorId, tool, args });
      setOutcome(
        answer.ok
          ? { result: JSON.stringify(answer.result ?? null, null, 2), ...failureIn(answer.result) }
          : { error: answer.error || "调用失败" },
      );
    } catch (error) {
      setOutcome({ error: messageOf(error, "调用失败") });
    }
    setRunning(false);
  }

  return { running, ...outcome, call };
}
