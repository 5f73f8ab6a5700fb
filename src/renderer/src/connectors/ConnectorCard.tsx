import { Activity, Check, Pencil, Trash2, X } from "lucide-react";
import type { McpServerConfig, McpServerStatus } from "../../../shared/types/mcp.ts";
import { timeAgo } from "../text/format.ts";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { IconTile } from "../widgets/IconTile.tsx";
import { ItemCard, ItemLine } from "../widgets/ItemCard.tsx";
import { ResultLine } from "../widgets/ResultLine.tsx";
import { Switch } from "../widgets/Toggle.tsx";
import styles from "./ConnectorCard.module.css";
import { commandLine, transportLabel, transportLook } from "./presets.ts";

export function ConnectorCard({
  cfg,
  status,
  testing,
  onToggle,
  onTest,
  onTools,
  onEdit,
  onDelete,
}: {
  cfg: McpServerConfig;
  /** What is known of its server since the list was loaded. */
  status?: McpServerStatus;
  testing: boolean;
  onToggle: (enabled: boolean) => void;
  onTest: () => void;
  onTools: () => void;
  onEdit: () => void;
  onDelete: () => void;
}) {
  const { name, transport, enabled, source } = cfg;
  const { icon: Icon, tone } = transportLook(transport);
  const line = commandLine(cfg);
  return (
    <ItemCard
      className={styles.card}
      off={!enabled}
      glyph={<IconTile icon={<Icon />} tone={tone} size={38} />}
      title={name}
      badges={
        <>
          <Badge tone={tone} title={transportLabel(transport)}>
            {transport}
          </Badge>
          {source === "market" && <Badge>市场安装</Badge>}
          {!enabled && <Badge soft>已停用</Badge>}
          {status && <StatusBadge {...status} />}
        </>
      }
      actions={
        <>
          <Switch
            aria-label={`${enabled ? "停用" : "启用"}连接器 ${name}`}
            checked={enabled}
            onChange={onToggle}
          />
          <Button size="sm" icon={<Activity />} busy={testing} busyText="测试中…" onClick={onTest}>
            测试
          </Button>
          <Button size="sm" variant="quiet" onClick={onTools}>
            工具 {status?.tools.length ?? 0}
          </Button>
          <IconButton
            icon={<Pencil />}
            label={`编辑连接器 ${name}`}
            title="编辑连接器"
            onClick={onEdit}
          />
          <IconButton
            icon={<Trash2 />}
            label={`删除连接器 ${name}`}
            title="删除连接器"
            tone="danger"
            onClick={onDelete}
          />
        </>
      }
      foot={status?.error && <ResultLine ok={false}>{status.error}</ResultLine>}
    >
      <ItemLine mono title={line}>
        {line || "（未填写命令或 URL）"}
      </ItemLine>
      <ItemLine>{factsOf(cfg, status).join(" · ")}</ItemLine>
    </ItemCard>
  );
}

function StatusBadge({ connected, error }: McpServerStatus) {
  if (connected) {
    return (
      <Badge soft tone="success" icon={<Check />}>
        连接正常
      </Badge>
    );
  }
  return error ? (
    <Badge soft tone="danger" icon={<X />}>
      连接失败
    </Badge>
  ) : (
    <Badge soft>未测试</Badge>
  );
}

function factsOf(
  { transport, args, headers, installedAt }: McpServerConfig,
  status?: McpServerStatus,
): string[] {
  const wasTested = status?.connected || status?.error;
  return [
    transport === "stdio"
      ? `参数 ${args?.length ?? 0} 项`
      : `Headers ${Object.keys(headers ?? {}).length} 项`,
    `工具 ${status?.tools.length ?? 0} 个`,
    ...(wasTested && status?.lastCheck ? [`测试于 ${timeAgo(status.lastCheck)}`] : []),
    ...(installedAt ? [`安装于 ${timeAgo(installedAt)}`] : []),
  ];
}
