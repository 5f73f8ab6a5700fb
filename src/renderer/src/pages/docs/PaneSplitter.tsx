import { type PointerEvent, type RefObject, useRef, useState } from "react";
import styles from "./PaneSplitter.module.css";
import { EVEN_RATIO, RATIO_LIMITS } from "./splitRatio.ts";
import { useDocs } from "./useDocs.ts";

const KEY_STEPS: Record<string, number> = { ArrowLeft: -2, ArrowRight: 2 };

export function PaneSplitter({ area }: { area: RefObject<HTMLElement | null> }) {
  const ratio = useDocs((state) => state.splitRatio);
  const { setSplitRatio } = useDocs.getState();
  const [isDragged, setIsDragged] = useState(false);
  const start = useRef({ x: 0, ratio, width: 1 });

  function onPointerDown(event: PointerEvent<HTMLDivElement>) {
    if (event.button !== 0) return;
    const { currentTarget, clientX, pointerId } = event;
    const width = (area.current?.clientWidth ?? 0) - currentTarget.offsetWidth;
    start.current = { x: clientX, ratio, width: Math.max(1, width) };
    currentTarget.setPointerCapture(pointerId);
    setIsDragged(true);
  }

  function onPointerMove({ clientX }: PointerEvent) {
    if (!isDragged) return;
    const { x, ratio, width } = start.current;
    setSplitRatio(ratio + ((clientX - x) / width) * 100);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be moved
    <div
      className={styles.splitter}
      role="separator"
      aria-orientation="vertical"
      aria-label="拖动调整左右分屏比例"
      aria-valuemin={RATIO_LIMITS.min}
      aria-valuemax={RATIO_LIMITS.max}
      aria-valuenow={Math.round(ratio)}
      tabIndex={0}
      data-dragged={isDragged || undefined}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onLostPointerCapture={() => setIsDragged(false)}
      onDoubleClick={() => setSplitRatio(EVEN_RATIO)}
      onKeyDown={(event) => {
        const step = KEY_STEPS[event.key];
        if (!step) return;
        event.preventDefault();
        setSplitRatio(ratio + step);
      }}
    >
      <span />
    </div>
  );
}
