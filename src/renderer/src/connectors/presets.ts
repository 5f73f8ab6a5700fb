import { Globe, Terminal } from "lucide-react";
import type { McpPreset, McpServerConfig } from "../../../shared/types/mcp.ts";
import type { Tone } from "../widgets/tone.ts";

export const MCP_PRESETS: readonly McpPreset[] = [
  {
    key: "filesystem",
    slug: "mcp-filesystem",
    name: "filesystem",
    label: "文件系统 filesystem",
    transport: "stdio",
    command: "npx",
    args: ["-y", "@modelcontextprotocol/server-filesystem", "."],
  },
  {
    key: "fetch",
    slug: "mcp-fetch",
    name: "fetch",
    label: "网页抓取 fetch",
    transport: "stdio",
    command: "uvx",
    args: ["mcp-server-fetch"],
  },
];

/** How a connector is reached, on one line and for reading only: arguments aren't quoted. */
export function commandLine({
  transport,
  command,
  args = [],
  url,
}: Partial<McpServerConfig>): string {
  if (transport === "http") return url ?? "";
  return [command, ...args].filter(Boolean).join(" ");
}

export function transportLabel(transport: string): string {
  return transport === "stdio" ? "stdio · 本地进程" : "http · 远程端点";
}

/** A connector to show a preset's command line with; it is never stored. */
export function presetToConfig(preset: McpPreset): McpServerConfig {
  const { slug, name, transport, command, args = [], url } = preset;
  const made = { id: slug, enabled: true, source: "market", installedAt: "" } as const;
  return { ...made, name, transport, command, args, url };
}

/** People write the file of connectors themselves too, with other words in it. */
export function transportLook(transport: string): { icon: typeof Globe; tone: Tone } {
  return transport === "stdio"
    ? { icon: Terminal, tone: "primary" }
    : { icon: Globe, tone: "secondary" };
}
