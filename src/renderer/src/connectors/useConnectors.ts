import { useCallback, useEffect, useRef, useState } from "react";
import { messageOf } from "../../../shared/messageOf.ts";
import type { McpPreset, McpServerConfig, McpServerStatus } from "../../../shared/types/mcp.ts";
import { api } from "../api/bridge.ts";
import { tellAdded } from "../stores/ui/tellAdded.ts";
import { useToast } from "../stores/ui/ui.ts";

type StatusMap = Readonly<Record<string, McpServerStatus>>;

/** The tools drawer's connector, and what a test found of it. */
export interface ToolsTarget {
  cfg: McpServerConfig;
  status?: McpServerStatus;
}

/** The connectors as the core last told them; nothing changes before its answer. */
export function useConnectors(onServers?: (servers: McpServerConfig[]) => void) {
  const toast = useToast();
  const [servers, setServers] = useState<McpServerConfig[]>([]);
  const [statusMap, setStatusMap] = useState<StatusMap>({});
  const [loading, setLoading] = useState(true);
  const [loadError, setLoadError] = useState<string | null>(null);
  const [testingId, setTestingId] = useState<string | null>(null);
  const [installing, setInstalling] = useState<string | null>(null);
  const [tools, setTools] = useState<ToolsTarget | null>(null);

  /** The tests whose results are waited for, by connector id. */
  const awaited = useRef(new Map<string, symbol>());

  const endTest = (id: string) => {
    awaited.current.delete(id);
    setTestingId((now) => (now === id ? null : now));
  };
  const forgetTest = (id: string) => {
    endTest(id);
    setStatusMap(({ [id]: _, ...others }) => others);
    setTools((shown) => (shown?.cfg.id === id ? null : shown));
  };

  const load = useCallback(async () => {
    setLoadError(null);
    try {
      const { servers: listed, status } = await api.mcp.list();
      setServers(listed);
      setStatusMap(Object.fromEntries(status.map((entry) => [entry.id, entry])));
    } catch (error) {
      setLoadError(messageOf(error, "读取连接器配置失败"));
    }
    setLoading(false);
  }, []);

  useEffect(() => void load(), [load]);
  useEffect(() => {
    if (!loading) onServers?.(servers);
  }, [loading, servers, onServers]);

  async function toggle({ id, name }: McpServerConfig, enabled: boolean) {
    try {
      setServers(await api.mcp.update(id, { enabled }));
      if (!enabled) forgetTest(id);
      toast(`${enabled ? "已启用" : "已停用"}「${name}」`, "success");
    } catch (error) {
      toast(messageOf(error, "操作失败"), "error");
    }
  }

  async function test(cfg: McpServerConfig) {
    const mine = Symbol();
    awaited.current.set(cfg.id, mine);
    // The connector may be switched off meanwhile, changed or deleted.
    const isAwaited = () => awaited.current.get(cfg.id) === mine;
    setTestingId(cfg.id);
    try {
      const status = await api.mcp.test(cfg.id);
      if (!isAwaited()) return;
      setStatusMap((now) => ({ ...now, [cfg.id]: status }));
      if (status.connected) {
        toast(`「${cfg.name}」连接成功 · ${status.tools.length} 个工具`, "success");
        setTools({ cfg, status });
      } else {
        toast(status.error ? `连接失败：${status.error}` : "连接失败", "error");
      }
    } catch (error) {
      if (!isAwaited()) return;
      toast(messageOf(error, "测试失败"), "error");
    }
    endTest(cfg.id);
  }

  async function install(preset: McpPreset) {
    const { slug, name, label, transport, command, args, url } = preset;
    setInstalling(slug);
    try {
      setServers(await api.mcp.installMarket({ slug, name, transport, command, args, url }));
      tellAdded(`已从市场安装「${label}」`);
    } catch (error) {
      toast(messageOf(error, "市场安装失败"), "error");
    }
    setInstalling(null);
  }

  async function remove(id: string) {
    try {
      setServers(await api.mcp.remove(id));
      forgetTest(id);
      toast("连接器已删除", "success");
    } catch (error) {
      toast(messageOf(error, "删除失败"), "error");
    }
  }

  /** What the editor has saved: the whole list, and the one connector of it. */
  function takeSaved(saved: McpServerConfig[], name: string, edited?: McpServerConfig) {
    setServers(saved);
    // A test under way tells of what the connector was before.
    if (edited) endTest(edited.id);
    if (edited && !saved.find(({ id }) => id === edited.id)?.enabled) forgetTest(edited.id);
    tellAdded(`连接器「${name}」${edited ? "已更新" : "已新增"}`);
  }

  return {
    ...{ servers, statusMap, loading, loadError, testingId, installing, tools },
    ...{ load, toggle, test, install, remove, takeSaved, setTools },
  };
}
