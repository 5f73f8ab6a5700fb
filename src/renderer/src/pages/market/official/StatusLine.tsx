/*
 * Shows one line with a coloured dot, a text and, after a failed check, the reason. The status has
 * three cases (null, ok, not ok), and toneOf and textOf go through them alike, so that dot and
 * words agree. The check itself runs elsewhere; the parent passes in its outcome and gets the
 * clicks.
 */
import { Globe, RefreshCw } from "lucide-react";
import type { OfficialStatus } from "../../../../../shared/types/official.ts";
import { onlineText } from "../../../stores/official/site.ts";
import { Button } from "../../../widgets/Button.tsx";
import { FilterLine } from "../../../widgets/Filters.tsx";
import { ToneDot } from "../../../widgets/ToneDot.tsx";
import type { Tone } from "../../../widgets/tone.ts";
import { useFocusBeside } from "../../../widgets/useFocusReturn.ts";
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
  /**
   * Only turns the refresh icon; the button is not disabled while a check runs.
   */
  checking: boolean;
  onRefresh: () => void;
  onOpenSite: () => void;
}) {
  useFocusBeside();
  return (
    <FilterLine
      className={styles.status}
      label="官网状态"
      end={
        <>
          <Button
            variant="quiet"
            icon={<RefreshCw className={checking ? styles.turning : undefined} />}
            title="刷新官网状态与列表"
            onClick={onRefresh}
          >
            {status && !status.ok ? "重试" : "刷新"}
          </Button>
          <Button variant="quiet" icon={<Globe />} onClick={onOpenSite}>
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

/**
 * Null comes first, so that a check still under way looks neutral rather than failed.
 */
function toneOf(status: OfficialStatus | null): Tone {
  if (!status) return "neutral";
  return status.ok ? "success" : "danger";
}

function textOf(status: OfficialStatus | null): string {
  if (!status) return "正在连接官网…";
  if (!status.ok) return "官网不可达";
  // Both other cases have returned by now, so onlineText gets only a status that is ok.
  return onlineText(status);
}
