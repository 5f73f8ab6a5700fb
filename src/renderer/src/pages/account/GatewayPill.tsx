import { RotateCw } from "lucide-react";
import type { GatewayInfo } from "../../../../shared/types/account.ts";
import { hasDesktopBridge } from "../../api/bridge.ts";
import { useAccount } from "../../stores/account/account.ts";
import { IconButton } from "../../widgets/IconButton.tsx";
import { ToneDot } from "../../widgets/ToneDot.tsx";
import styles from "./GatewayPill.module.css";

const CONNECTING = { tone: "neutral", text: "正在连接网关…" };
const AWAY = { tone: "danger", text: "网关未连接" };

function connectedTo({ version }: GatewayInfo) {
  const name = hasDesktopBridge ? "网关已连接" : "示例网关";
  return { tone: "success", text: `${name} · ${version || "NewAPI"}` };
}

/** What was last known of the gateway, and the way to ask it again. */
export function GatewayPill() {
  const { state, unread, loading, working, refresh } = useAccount();
  const isAway = unread.balance && unread.topupOptions && unread.tokens;
  const gateway = isAway ? null : state?.gateway;
  const { tone, text } = gateway ? connectedTo(gateway) : loading && !state ? CONNECTING : AWAY;
  return (
    <div className={styles.pill} data-tone={tone} title={text}>
      <ToneDot />
      <span className={styles.text}>{text}</span>
      <IconButton
        size="sm"
        icon={<RotateCw />}
        label="刷新网关状态"
        busy={working.includes("refresh")}
        disabled={loading}
        onClick={refresh}
      />
    </div>
  );
}
