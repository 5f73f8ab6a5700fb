/*
 * Loads the market's connectors and the machine's servers side by side on mount, filters the
 * former by keyword and installs one on request. An install reports through the outcome and a
 * toast, and on success reads the servers again, from which callers tell what is installed.
 */
import { useCallback, useEffect, useMemo, useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { McpServerConfig } from "../../../../shared/types/mcp.ts";
import type {
  OfficialMarketItem,
  OfficialMcpInstallResult,
} from "../../../../shared/types/official.ts";
import { api } from "../../api/bridge.ts";
import { marketFailure } from "../../stores/official/site.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { matchItem } from "./mcpItems.ts";

/**
 * Only one page is requested, so this is also the most that a search can look through.
 */
const MOST_ITEMS = 120;

export interface McpInstallOutcome {
  ok: boolean;
  message: string;
}

/** The site's connectors, those of this machine, and the install that joins them. */
export function useMcpStore(keyword: string) {
  const toast = useToast();
  const [items, setItems] = useState<OfficialMarketItem[]>([]);
  // Starts true because the first request begins only after the first render, which would
  // otherwise show an empty market.
  const [loading, setLoading] = useState(true);
  /** Why the last request failed; stays while the market is asked again. */
  const [error, setError] = useState("");
  const [servers, setServers] = useState<McpServerConfig[]>([]);
  const [installing, setInstalling] = useState(false);
  // The id tells callers which item the outcome belongs to.
  const [outcome, setOutcome] = useState<(McpInstallOutcome & { id: string }) | null>(null);
  const visible = useMemo(() => items.filter((item) => matchItem(item, keyword)), [items, keyword]);

  const loadMarket = useCallback(async () => {
    setLoading(true);
    try {
      const query = { type: "mcp", page: 1, pageSize: MOST_ITEMS } as const;
      const answer = await api.official.marketList(query);
      // Of two entries with one id, the map below keeps the later data at the earlier place.
      const connectors = answer.items.filter(({ type }) => type === "mcp");
      // A market may list an item twice.
      setItems([...new Map(connectors.map((item) => [item.id, item])).values()]);
      setError("");
    } catch (failure) {
      setError(marketFailure(failure));
      setItems([]);
    }
    setLoading(false);
  }, []);

  const refreshServers = useCallback(async () => {
    // A failed read counts as no servers and raises no error.
    const list = await api.mcp.list().catch(() => ({ servers: [] }));
    setServers(list.servers);
  }, []);

  useEffect(() => {
    void loadMarket();
    void refreshServers();
  }, [loadMarket, refreshServers]);

  async function install({ id, name, mcpConfig }: OfficialMarketItem) {
    setInstalling(true);
    setOutcome(null);
    // A rejection is turned into an ordinary answer, so the steps below still run and installing
    // is reset.
    const answer: OfficialMcpInstallResult = await api.official
      .installMcp(id, mcpConfig ?? null)
      .catch((failure) => ({ ok: false, message: messageOf(failure, "安装失败") }));
    const { changed } = answer;
    // Replaced in place, so the order of the list holds.
    if (changed) setItems((now) => now.map((item) => (item.id === id ? changed : item)));
    const message = answer.message || (answer.ok ? "安装成功" : "安装失败");
    setOutcome({ id, ok: answer.ok, message });
    if (answer.ok) {
      toast(`「${name}」已安装，去「我的连接器」测试连接`, "success");
      // Awaited before installing ends, so the button doesn't briefly offer the install again.
      await refreshServers();
    } else {
      toast(message, "error");
    }
    setInstalling(false);
  }

  return {
    ...{ items, visible, loading, error, servers, installing, outcome },
    ...{ loadMarket, refreshServers, setServers, install, forgetOutcome: () => setOutcome(null) },
  };
}
