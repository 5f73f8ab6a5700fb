import { useCanvas } from "../../../canvas/useCanvas.ts";
import { CanvasMiniMap } from "./CanvasMiniMap.tsx";
import { CanvasToolbar } from "./CanvasToolbar.tsx";
import { CanvasZoomBar } from "./CanvasZoomBar.tsx";
import styles from "./StageControls.module.css";

/** The bars and the map, in what the asset panel leaves of the stage. */
export function StageControls() {
  const assetOpen = useCanvas((state) => state.assetOpen);
  return (
    <div className={styles.controls} data-narrowed={assetOpen}>
      <CanvasMiniMap />
      <CanvasToolbar />
      <CanvasZoomBar />
    </div>
  );
}
