import { ExternalLink } from "lucide-react";
import type {
  DoubaoAccount,
  DoubaoConfig,
  DoubaoStatus,
} from "../../../../../shared/types/doubao.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { canGenerate, hostOf, MODES, needsBridge } from "./doubaoText.ts";
import styles from "./StatusCard.module.css";

export function StatusCard({
  config,
  status,
  accounts,
  onOpenWeb,
}: {
  config: DoubaoConfig | null;
  status: DoubaoStatus | null;
  accounts: readonly DoubaoAccount[];
  onOpenWeb: () => void;
}) {
  const mode = MODES.find(({ id }) => id === config?.mode) ?? MODES[0];
  const enabledCount = accounts.filter(canGenerate).length;
  return (
    <Card className={styles.card}>
      <dl>
        <div>
          <dt>当前模式</dt>
          <dd>{mode?.label}</dd>
        </div>
        <div>
          <dt>豆包账号</dt>
          <dd>
            {accounts.length} <small>/ {enabledCount} 启用</small>
          </dd>
        </div>
        <div>
          <dt>今日配额</dt>
          <dd>{status?.quotaToday ?? 0}</dd>
        </div>
        <div>
          <dt>今日任务</dt>
          <dd>{status?.tasksToday ?? 0}</dd>
        </div>
      </dl>
      <div className={styles.flags}>
        {config?.mode !== "cookie-api" ? (
          <Badge soft>无需桥接</Badge>
        ) : needsBridge(config) ? (
          <Badge soft tone="warning">
            桥接未配置
          </Badge>
        ) : (
          <Badge soft tone="primary">
            桥接已配置
          </Badge>
        )}
        {enabledCount === 0 && (
          <Badge soft tone="warning">
            无可用账号
          </Badge>
        )}
        {status?.webUrl && (
          <Button size="sm" variant="quiet" endIcon={<ExternalLink />} onClick={onOpenWeb}>
            {hostOf(status.webUrl)}
          </Button>
        )}
      </div>
    </Card>
  );
}
