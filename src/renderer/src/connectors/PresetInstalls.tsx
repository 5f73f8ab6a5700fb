import { Download } from "lucide-react";
import type { McpPreset } from "../../../shared/types/mcp.ts";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { IconTile } from "../widgets/IconTile.tsx";
import { ItemCard, ItemLine } from "../widgets/ItemCard.tsx";
import { Section } from "../widgets/Section.tsx";
import styles from "./PresetInstalls.module.css";
import { commandLine, MCP_PRESETS, presetToConfig, transportLook } from "./presets.ts";

export function PresetInstalls({
  installing,
  onInstall,
}: {
  /** The slug of the preset being installed. */
  installing: string | null;
  onInstall: (preset: McpPreset) => void;
}) {
  return (
    <Section
      className={styles.presets}
      title="市场一键安装（示例）"
      desc="演示 installMarket：安装后写入 source = market 的连接器配置"
    >
      {MCP_PRESETS.map((preset) => {
        const { icon: Icon, tone } = transportLook(preset.transport);
        const line = commandLine(presetToConfig(preset));
        return (
          <ItemCard
            key={preset.key}
            glyph={<IconTile icon={<Icon />} tone={tone} size={38} />}
            title={preset.label}
            badges={<Badge>{preset.slug}</Badge>}
            actions={
              <Button
                size="sm"
                icon={<Download />}
                busy={installing === preset.slug}
                busyText="安装中…"
                onClick={() => onInstall(preset)}
              >
                一键安装
              </Button>
            }
          >
            <ItemLine mono title={line}>
              {line}
            </ItemLine>
          </ItemCard>
        );
      })}
    </Section>
  );
}
