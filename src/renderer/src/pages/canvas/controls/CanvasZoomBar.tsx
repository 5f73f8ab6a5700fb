/*
 * Shows the zoom in percent between two buttons that change it by a fixed factor; a click on the
 * number fits the view.
 */
import { Minus, Plus } from "lucide-react";
import { useCallback } from "react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { followView } from "../stage/followView.ts";
import { fitView, zoomCentered } from "../stage/viewActions.ts";
import styles from "./CanvasZoomBar.module.css";
import { ToolButton } from "./ToolButton.tsx";

/**
 * Zooming out divides by the same factor, so one step in and one out cancel each other: 1.2 × (1 /
 * 1.2) = 1.
 */
const STEP = 1.2;

export function CanvasZoomBar() {
  // The text is written straight into the element, without a render for each zoom step. A stable
  // callback keeps React from ending and renewing the subscription at every render.
  const showZoom = useCallback(
    (value: HTMLElement) =>
      followView(() => {
        value.textContent = `${Math.round(useCanvas.getState().viewport.zoom * 100)}%`;
      }),
    [],
  );
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div className={styles.bar} role="group" aria-label="缩放控制">
      <ToolButton icon={<Minus />} label="缩小" onClick={() => zoomCentered(1 / STEP)} />
      <ToolButton className={styles.value} label="适应画布" onClick={fitView}>
        <span ref={showZoom} />
      </ToolButton>
      <ToolButton icon={<Plus />} label="放大" onClick={() => zoomCentered(STEP)} />
    </div>
  );
}
