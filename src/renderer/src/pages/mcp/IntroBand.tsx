/*
 * Explains what connectors are and counts those in the list it is given. It keeps no state of its
 * own, so both numbers follow the page's list as soon as that is replaced, for instance after an
 * install. Its button leads to the connectors section of the settings, not to the page's own tab
 * of connectors.
 */
import { Plug, Zap } from "lucide-react";
import type { McpServerConfig } from "../../../../shared/types/mcp.ts";
import { goSettingsSection } from "../../shell/settingsFocus.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { BadgeRow } from "../../widgets/BadgeRow.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import styles from "./IntroBand.module.css";

/**
 * Each text is also the React key of its badge, so no two may be alike.
 */
const HINTS = ["stdio · 本地进程", "http · 远程端点", "工具在「测试」后手动调用"];

/** What connectors are for, and how many there are. */
export function IntroBand({ servers }: { servers: readonly McpServerConfig[] }) {
  // Counted anew at each render. With three servers of which one is enabled the band shows 3 and
  // 1; at 0 the badge turns neutral.
  const enabledCount = servers.filter(({ enabled }) => enabled).length;
  return (
    <Card className={styles.band}>
      <IconTile icon={<Plug />} tone="secondary" size={44} />
      <div className={styles.text}>
        <h2>
          把外部工具接入砚羽
          <Badge soft tone="gold" icon={<Zap />}>
            MCP
          </Badge>
        </h2>
        <p>
          MCP（Model Context
          Protocol）让你在砚羽里调用外部能力：读写本地文件、抓取网页、检索知识库、连接素材库与业务系统。支持{" "}
          <b>stdio</b>（本地子进程，如 npx / python）与 <b>http</b>
          （远程端点）两种传输；安装后在「我的连接器」里点「测试」，就能看到它的工具并手动调用。
        </p>
        <BadgeRow>
          {HINTS.map((hint) => (
            <Badge key={hint}>{hint}</Badge>
          ))}
        </BadgeRow>
      </div>
      <div className={styles.side}>
        <p>
          <b>{servers.length}</b>
          已安装连接器
        </p>
        <Badge soft tone={enabledCount > 0 ? "success" : "neutral"}>
          {enabledCount} 个已启用
        </Badge>
        <Button size="sm" onClick={() => goSettingsSection("connectors")}>
          设置 → 连接器
        </Button>
      </div>
    </Card>
  );
}
