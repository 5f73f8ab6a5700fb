import { Globe, RefreshCw } from "lucide-react";
import type { OfficialStatus } from "../../../../../shared/types/official.ts";
import { onlineText } from "../../../stores/official/site.ts";
import { Button } from "../../../widgets/Button.tsx";
import { FilterLine } from "../../../widgets/Filters.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { ToneDot } from "../../../widgets/ToneDot.tsx";
import type { Tone } from "../../../widgets/tone.ts";
import styles from "./StatusLine.module.css";

/** Whether the official site answers. */
export function StatusLine({
  status,
  checking,
  onRefresh,
  onOpenSite,
}: {
  /** Missing until the first check is over. */
  status: OfficialStatus | null;
  checking: boolean;
  onRefresh: () => void;
  onOpenSite: () => void;
}) {
  const icon = <RefreshCw className={checking ? styles.turning : undefined} />;
  return (
    <FilterLine
      className={styles.status}
      label="官网状态"
      end={
        <>
          {status && !status.ok ? (
            <Button variant="quiet" icon={icon} onClick={onRefresh}>
              重试
            </Button>
          ) : (
            <IconButton icon={icon} label="刷新官网状态与列表" title="刷新" onClick={onRefresh} />
          )}
          <Button className={styles.last} variant="quiet" icon={<Globe />} onClick={onOpenSite}>
            打开官网
          </Button>
        </>
      }
    >
      <ToneDot tone={toneOf(status)} />
      <span className={styles.text}>{textOf(status)}</span>
      {status && !status.ok && status.error && (
        <span className={styles.error} title={status.error}>
          {status.error}
        </span>
      )}
    </FilterLine>
  );
}

function toneOf(status: OfficialStatus | null): Tone {
  if (!status) return "neutral";
  return status.ok ? "success" : "danger";
}

function textOf(status: OfficialStatus | null): string {
  if (!status) return "正在连接官网…";
  if (!status.ok) return "官网不可达";
  return onlineText(status);
}
