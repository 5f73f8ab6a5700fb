import { ArrowRight, Cable, Wrench } from "lucide-react";
import { useEffect, useState } from "react";
import { api } from "../../../api/bridge.ts";
import { goSettingsSection } from "../../../shell/settingsFocus.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { IconTile } from "../../../widgets/IconTile.tsx";
import styles from "./McpEntryCard.module.css";

const PRESET_HINTS = ["filesystem", "fetch", "http 远程服务"];

/** Leads to the connectors of the settings page. */
export function McpEntryCard() {
  const [serverCount, setServerCount] = useState<number>();

  useEffect(() => {
    // Without an answer the count stays open; the card leads on all the same.
    api.mcp.list().then(
      ({ servers }) => setServerCount(servers.length),
      () => {},
    );
  }, []);

  return (
    <Card
      className={styles.entry}
      onPress={() => goSettingsSection("connectors")}
      pressLabel="连接器（MCP）：在设置页管理本地工具连接"
    >
      <IconTile icon={<Cable />} tone="secondary" size={44} />
      <div className={styles.names}>
        <p className={styles.kicker}>
          连接器（MCP）
          <Badge soft tone="secondary" icon={<Wrench />}>
            工具协议
          </Badge>
        </p>
        <h2>把本地工具接进创作流程</h2>
        <p className={styles.desc}>
          stdio 与 HTTP 双传输：接入文件系统、网页抓取、检索等 MCP
          服务，在设置页统一启用、测试并直接调用工具。
        </p>
        <p className={styles.hints}>
          {PRESET_HINTS.map((hint) => (
            <code key={hint}>{hint}</code>
          ))}
        </p>
      </div>
      <p className={styles.stat}>
        <b>{serverCount ?? "—"}</b>
        已配置连接器
      </p>
      <span className={styles.go}>
        管理连接器
        <ArrowRight aria-hidden />
      </span>
    </Card>
  );
}
