import { useEffect, useState } from "react";
import { messageOf } from "../../../shared/messageOf.ts";
import type { McpServerStatus, McpToolInfo } from "../../../shared/types/mcp.ts";
import { api } from "../api/bridge.ts";

interface ToolList {
  tools: McpToolInfo[];
  loading: boolean;
  connected: boolean;
  error?: string;
}

/** A connector's tools: those that a test has just found, else asked for once. */
export function useToolList(connectorId: string, known?: McpServerStatus): ToolList {
  const [list, setList] = useState<ToolList>(() => ({
    tools: known?.tools ?? [],
    loading: !(known?.connected && known.tools.length > 0),
    connected: known?.connected ?? false,
    error: known?.error,
  }));
  const [isToFetch] = useState(list.loading);

  useEffect(() => {
    if (!isToFetch) return;
    let isShown = true;
    const take = (answer: Partial<ToolList>) => {
      if (isShown) setList((now) => ({ ...now, loading: false, error: undefined, ...answer }));
    };
    api.mcp.tools(connectorId).then(
      (tools) => take({ tools, connected: true }),
      (error) => take({ connected: false, error: messageOf(error, "工具列表获取失败") }),
    );
    return () => {
      isShown = false;
    };
  }, [connectorId, isToFetch]);

  return list;
}
