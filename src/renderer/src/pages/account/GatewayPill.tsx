import { RotateCw } from "lucide-react";
import { hasDesktopBridge } from "../../api/bridge.ts";
import { useAccount } from "../../stores/account/account.ts";
import { IconButton } from "../../widgets/IconButton.tsx";
import { ToneDot } from "../../widgets/ToneDot.tsx";
import styles from "./GatewayPill.module.css";

/** What was last known of the gateway, and the way to ask it again. */
export function GatewayPill() {
  const { state, unread, loading, working, refresh } = useAccount();
  const isAway = unread.balance && unread.topupOptions && unread.tokens;
  const gateway = isAway ? null : state?.gateway;
  const connected = hasDesktopBridge ? "网关已连接" : "示例网关";
  const isUnknown = loading && !state;
  const text = gateway
    ? `${connected} · ${gateway.version || "NewAPI"}`
    : isUnknown
      ? "正在连接网关…"
      : "网关未连接";
  const tone = gateway ? "success" : isUnknown ? "neutral" : "danger";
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
