/*
 * Shows the scene through the director's camera and turns pointer and wheel input into camera
 * actions. Input goes to `cameraActions`, and the changed camera comes back through the
 * `useDirector` store, where `Scenery` listens and writes styles straight to the elements. React
 * renders the stage again for light and dragging, not for each camera move.
 */
import { type CSSProperties, type PointerEvent, useCallback, useRef } from "react";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { classNames } from "../../../widgets/classNames.ts";
import { dragTo, endStageDrag, startStageDrag, turnWheel } from "../cameraActions.ts";
import { useDirector } from "../useDirector.ts";
import { Silhouettes } from "./Silhouettes.tsx";
import styles from "./Stage.module.css";
import { StageOverlay } from "./StageOverlay.tsx";
import { drawnAzimuth, stageView } from "./stageView.ts";

/** The viewfinder. Its camera moves by three transforms, without React. */
export function Stage() {
  // Percent in the store, a fraction in CSS: 62 becomes `--light: 0.62`.
  const light = useDirector((state) => state.light);
  const dragging = useDirector((state) => state.dragging);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div
      ref={takeWheel}
      className={classNames(styles.stage, dragging && styles.dragging)}
      style={{ "--light": light / 100 } as CSSProperties}
      role="group"
      aria-label={`${PAGE_LABEL.director}取景器：拖拽旋转摄像机，滚轮改变距离`}
      onPointerDown={onStagePointerDown}
      onPointerMove={onStagePointerMove}
      onPointerUp={endStageDrag}
      onPointerCancel={endStageDrag}
      onLostPointerCapture={endStageDrag}
    >
      <div className={styles.backdrop}>
        <i className={styles.stars} />
        <i className={styles.moon} />
        <i className={styles.glow} />
      </div>
      <Scenery />
      <div className={styles.wash} />
      <StageOverlay />
    </div>
  );
}

function onStagePointerDown(event: PointerEvent<HTMLElement>): void {
  if (event.button !== 0) return;
  // With the capture, moves and the release still arrive here when the pointer leaves the stage. A
  // release then also fires `lostpointercapture`, so `endStageDrag` can run twice for one drag.
  event.currentTarget.setPointerCapture(event.pointerId);
  startStageDrag({ x: event.clientX, y: event.clientY });
}

function onStagePointerMove({ clientX, clientY }: PointerEvent): void {
  dragTo({ x: clientX, y: clientY });
}

/** By hand: React's own listener couldn't keep the page from scrolling. */
function takeWheel(stage: HTMLDivElement) {
  const turn = (event: WheelEvent) => {
    event.preventDefault();
    // A purely sideways wheel has a `deltaY` of 0 and turns nothing, though its scrolling is still
    // stopped.
    if (event.deltaY !== 0) turnWheel(event.deltaY);
  };
  // `preventDefault` works only in a listener that isn't passive.
  stage.addEventListener("wheel", turn, { passive: false });
  return () => stage.removeEventListener("wheel", turn);
}

function Scenery() {
  const floor = useRef<HTMLDivElement>(null);
  const grid = useRef<HTMLDivElement>(null);
  const world = useRef<HTMLDivElement>(null);
  // React attaches refs of children and earlier siblings first, so floor, grid and world are there
  // when this one draws at once. The callback must stay the same between renders: a new one would
  // subscribe again and lose the turns counted in `azimuth`.
  const follow = useCallback((view: HTMLDivElement) => {
    let { camera } = useDirector.getState();
    let { azimuth } = camera;
    const draw = () => {
      const next = stageView(camera, azimuth);
      view.style.perspective = next.perspective;
      if (world.current) world.current.style.transform = next.world;
      if (!floor.current || !grid.current) return;
      floor.current.style.transform = next.floor;
      grid.current.style.transform = next.grid;
    };
    draw();
    return useDirector.subscribe((state) => {
      // Compared by identity, so changes of light or playhead draw nothing, and a camera changed
      // in place would not be noticed.
      if (state.camera === camera) return;
      camera = state.camera;
      // Counts on from the angle last drawn: from 14 to a camera at 342 it becomes -18, a turn of
      // 32 degrees instead of 328.
      azimuth = drawnAzimuth(azimuth, camera.azimuth);
      draw();
    });
  }, []);
  return (
    <div className={styles.scenery}>
      <div ref={floor} className={styles.floor}>
        <div ref={grid} className={styles.grid}>
          <div className={styles.lines} />
        </div>
      </div>
      <div ref={follow} className={styles.view}>
        <div ref={world} className={styles.world}>
          <Silhouettes />
        </div>
      </div>
    </div>
  );
}
