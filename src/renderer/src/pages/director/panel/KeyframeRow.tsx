import { ArrowDown, ArrowUp, Trash2 } from "lucide-react";
import { memo } from "react";
import type { DirectorKeyframe } from "../../../../../shared/types/workspace.ts";
import { classNames } from "../../../widgets/classNames.ts";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { DEFAULT_MOTION } from "../scene/keyframes.ts";
import { formatDuration } from "../scene/timeText.ts";
import { deleteKeyframe, moveKeyframeBy, selectKeyframe } from "../sceneActions.ts";
import { useCurrentInView } from "../useCurrentInView.ts";
import styles from "./KeyframeRow.module.css";

export const KeyframeRow = memo(function KeyframeRow({
  keyframe: { id, label, durationSec, motion, camera },
  position,
  isLast,
  isSelected,
  isCurrent,
}: {
  keyframe: DirectorKeyframe;
  position: number;
  isLast: boolean;
  isSelected: boolean;
  /** The playhead stands in its segment. */
  isCurrent: boolean;
}) {
  const row = useCurrentInView<HTMLLIElement>(isSelected);
  return (
    <li
      ref={row}
      className={classNames(styles.row, isSelected && styles.selected, isCurrent && styles.current)}
    >
      <button
        type="button"
        className={styles.main}
        aria-current={isSelected || undefined}
        title={label}
        onClick={() => selectKeyframe(id)}
      >
        <span className={styles.number}>{String(position).padStart(2, "0")}</span>
        <span className={styles.text}>
          <b>{label}</b>
          <small>
            <span>{formatDuration(durationSec)}</span>
            <span>{motion || DEFAULT_MOTION}</span>
            <span>
              {Math.round(camera.azimuth)}° · {camera.distance.toFixed(1)}m
            </span>
          </small>
        </span>
      </button>
      <div className={styles.actions}>
        <IconButton
          icon={<ArrowUp />}
          size="sm"
          title="上移"
          label={`上移 ${label}`}
          disabled={position === 1}
          onClick={() => moveKeyframeBy(id, -1)}
        />
        <IconButton
          icon={<ArrowDown />}
          size="sm"
          title="下移"
          label={`下移 ${label}`}
          disabled={isLast}
          onClick={() => moveKeyframeBy(id, 1)}
        />
        <IconButton
          icon={<Trash2 />}
          size="sm"
          tone="danger"
          title="删除关键帧"
          label={`删除 ${label}`}
          onClick={() => {
            const next = row.current?.nextElementSibling ?? row.current?.previousElementSibling;
            next?.querySelector("button")?.focus();
            deleteKeyframe(id);
          }}
        />
      </div>
    </li>
  );
});
