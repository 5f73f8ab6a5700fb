import type {
  McpPreset,
  McpServerConfig,
  McpServerPatch,
  McpTransport,
} from "../../../shared/types/mcp.ts";
import { withScheme } from "../text/withScheme.ts";
import { unfilled } from "../widgets/unfilled.ts";
import type { Missing } from "../widgets/useMissing.tsx";
import { parseArgs, writeArgs } from "./argumentLine.ts";

export interface HeaderRow {
  /** Tells rows apart that hold the same. */
  key: number;
  k: string;
  v: string;
}

/** The editor's fields as typed, those of both transports. */
export interface ConnectorForm {
  name: string;
  transport: McpTransport;
  command: string;
  argumentLine: string;
  /** What the line was written from: while it is untouched, this list is saved. */
  args: { line: string; list: readonly string[] };
  url: string;
  headers: HeaderRow[];
  enabled: boolean;
}

function withArgs(list: readonly string[]): Pick<ConnectorForm, "argumentLine" | "args"> {
  const line = writeArgs(list);
  return { argumentLine: line, args: { line, list } };
}

export function formOf(editing?: McpServerConfig): ConnectorForm {
  const { name = "", transport = "stdio", command = "", args, url = "", headers } = editing ?? {};
  return {
    name,
    transport,
    command,
    ...withArgs(args ?? []),
    url,
    headers: Object.entries(headers ?? {}).map(([k, v], key) => ({ key, k, v })),
    enabled: editing?.enabled ?? true,
  };
}

/** The switch alone stays as it is. */
export function withPreset({ enabled }: ConnectorForm, preset: McpPreset): ConnectorForm {
  const { name, transport, command = "", args = [], url = "" } = preset;
  return { name, transport, command, ...withArgs(args), url, headers: [], enabled };
}

export function withHeaderRow(form: ConnectorForm): ConnectorForm {
  const key = Math.max(-1, ...form.headers.map((row) => row.key)) + 1;
  return { ...form, headers: [...form.headers, { key, k: "", v: "" }] };
}

export function argsOf({ argumentLine, args }: ConnectorForm): string[] {
  return argumentLine === args.line ? [...args.list] : parseArgs(argumentLine);
}

/** What keeps the connector from being saved. */
export function missingIn({ name, transport, command, url }: ConnectorForm): Missing {
  if (transport === "stdio") return unfilled({ 连接器名称: name, 启动命令: command });
  return (
    unfilled({ 连接器名称: name, 服务地址: url }) ||
    (!/^https?:\/\//i.test(withScheme(url)) && "服务地址要以 http:// 或 https:// 开头")
  );
}

/** What is saved: the fields of the chosen transport; those of the other are cleared. */
export function recordOf(form: ConnectorForm): McpServerPatch {
  const { transport, enabled } = form;
  const common = { name: form.name.trim(), transport, enabled };
  return transport === "http"
    ? { ...common, url: withScheme(form.url), headers: headersOf(form), command: null, args: [] }
    : { ...common, command: form.command.trim(), args: argsOf(form), url: null, headers: null };
}

/** A later row of the same name counts; the values stay as typed. */
function headersOf({ headers }: ConnectorForm): Record<string, string> {
  const named = headers.filter(({ k }) => k.trim() !== "");
  return Object.fromEntries(named.map(({ k, v }) => [k.trim(), v]));
}
