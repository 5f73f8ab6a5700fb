import { useState } from "react";
import { messageOf } from "../../../shared/messageOf.ts";
import { api } from "../api/bridge.ts";

interface CallOutcome {
  /** The result as JSON. */
  result?: string;
  error?: string;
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
          ? { result: JSON.stringify(answer.result ?? null, null, 2) }
          : { error: answer.error || "调用失败" },
      );
    } catch (error) {
      setOutcome({ error: messageOf(error, "调用失败") });
    }
    setRunning(false);
  }

  return { running, ...outcome, call };
}
