import { Check, CircleAlert, Dot } from "lucide-react";
import type { ReactNode } from "react";
import { type SaveStatus, saveStatus } from "../stores/projects/saveStatus.ts";
import type { SaveState } from "../stores/projects/valueSaver.ts";
import { localClock } from "../text/format.ts";
import { Spinner } from "../widgets/Spinner.tsx";
import { useShownLoading } from "../widgets/useShownLoading.ts";
import styles from "./SaveBadge.module.css";

const TEXT: Record<Exclude<SaveStatus["state"], "draft">, string> = {
  dirty: "未保存",
  saving: "保存中…",
  error: "保存失败",
  saved: "已保存",
};

const ICON: Record<SaveStatus["state"], ReactNode> = {
  draft: <Dot />,
  dirty: <Dot />,
  saving: <Spinner size={12} />,
  error: <CircleAlert />,
  saved: <Check />,
};

/** How a studio's own field of the work stands. */
export function SaveBadge({
  save,
  storedAt,
  draft,
}: {
  save: SaveState | undefined;
  /** The time of the value that was last read; null when the work had none. */
  storedAt: string | null;
  /** What it is called before anything is stored. */
  draft: string;
}) {
  const { state: now, savedAt } = saveStatus(save, storedAt);
  const isSlow = useShownLoading(now === "saving", false);
  // Most saves are over before anyone could read of them.
  const state = now === "saving" && !isSlow ? "dirty" : now;
  const time = state === "saved" && savedAt > 0 ? ` ${localClock(savedAt)}` : "";
  return (
    <p
      className={styles.badge}
      role="status"
      data-state={state}
      title={(state === "error" && save?.failure) || undefined}
    >
      {ICON[state]}
      {state === "draft" ? draft : TEXT[state] + time}
    </p>
  );
}
