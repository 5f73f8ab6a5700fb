import { RotateCw } from "lucide-react";
import { useAccount } from "../../stores/account/account.ts";
import { IconButton } from "../../widgets/IconButton.tsx";
import { ToneDot } from "../../widgets/ToneDot.tsx";
import styles from "./GatewayPill.module.css";

/** What was last known of the gateway, and the way to ask it again. */
export function GatewayPill() {
  const { state, unread, loading, working, refresh } = useAccount();
  const isAway = unread.balance && unread.topupOptions && unread.tokens;
  const gateway = isAway ? null : state?.gateway;
  const text = gateway ? `网关已连接 · ${gateway.version || "NewAPI"}` : "网关未连接";
  return (
    <div className={styles.pill} data-tone={gateway ? "success" : "danger"} title={text}>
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
