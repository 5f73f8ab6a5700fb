import {
  type CSSProperties,
  type PointerEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
} from "react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { CanvasCards } from "../cards/CanvasCards.tsx";
import { StageControls } from "../controls/StageControls.tsx";
import { CanvasEdges } from "../ground/CanvasEdges.tsx";
import { edgeAt } from "../ground/pressableLines.ts";
import { AssetPanel } from "./AssetPanel.tsx";
import { CanvasGuide } from "./CanvasGuide.tsx";
import styles from "./CanvasStage.module.css";
import { ASSET_PANEL, freeStage } from "./freeStage.ts";
import { HintLine } from "./HintLine.tsx";
import { KeptLines } from "./KeptLines.tsx";
import { LinkDraftLine } from "./LinkDraftLine.tsx";
import { LoadFailure } from "./LoadFailure.tsx";
import { LoadingCover } from "./LoadingCover.tsx";
import { NodeSettings } from "./NodeSettings.tsx";
import { nodeAt } from "./nodeAt.ts";
import { coveredByGuide } from "./openGuide.ts";
import { doubleClickCanvas, openMenuAt, pressCanvas } from "./press.ts";
import { StageMenus } from "./StageMenus.tsx";
import { measureStage, stagePointOf } from "./stagePoint.ts";
import { stageSize } from "./stageSize.ts";
import { useStage } from "./useStage.ts";
import { zoomByWheel } from "./viewActions.ts";

const PANEL_WIDTH = {
  "--asset-panel-width": `min(${ASSET_PANEL.width}px, ${ASSET_PANEL.share * 100}%)`,
} as CSSProperties;

/** The world and what lies over it. */
export function CanvasStage({ projectId }: { projectId: string }) {
  const stage = useRef<HTMLElement>(null);
  const loading = useCanvas((state) => state.loading);
  const error = useCanvas((state) => state.error);
  const isLoaded = !loading && error === null;
  useMeasuredStage(stage);
  useWheel(stage);
  usePointerMark(stage);

  return (
    <section
      ref={stage}
      className={styles.stage}
      style={PANEL_WIDTH}
      tabIndex={-1}
      aria-label="画布"
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: what it holds has names and keys */}
      <div
        className={styles.canvas}
        data-ground
        onPointerDown={({ nativeEvent }) => pressCanvas(nativeEvent)}
        onPointerMove={markEdge}
        onPointerLeave={() => setHoveredEdge(null)}
        onDoubleClick={({ nativeEvent }) => doubleClickCanvas(nativeEvent)}
        onContextMenu={({ nativeEvent }) => openMenuAt(nativeEvent)}
      >
        {!loading && (
          <>
            <CanvasCards />
            <CanvasEdges />
          </>
        )}
      </div>
      <LinkDraftLine />
      {isLoaded && (
        <>
          <HintLine />
          <KeptLines />
          <StageControls />
          <CanvasGuide />
          <NodeSettings />
        </>
      )}
      {loading && <LoadingCover />}
      {!loading && error !== null && <LoadFailure projectId={projectId} reason={error} />}
      <AssetPanel />
      <StageMenus projectId={projectId} />
    </section>
  );
}

type Stage = RefObject<HTMLElement | null>;

/** A canvas that was never positioned is, as soon as there is a stage to show it on. */
function lookOnce(): void {
  const { loading, needsFit, takeFirstLook } = useCanvas.getState();
  if (!loading && needsFit) takeFirstLook(freeStage(), coveredByGuide());
}

function useMeasuredStage(stage: Stage): void {
  useLayoutEffect(() => {
    const element = stage.current;
    if (!element) return;
    measureStage(element);
    lookOnce();
    const observer = new ResizeObserver(() => measureStage(element));
    observer.observe(element);
    const stops = [useCanvas.subscribe(lookOnce), stageSize.subscribe(lookOnce)];
    return () => {
      measureStage(null);
      observer.disconnect();
      for (const stop of stops) stop();
    };
  }, [stage]);
}

/** They scroll, or hold what scrolls. */
const OWN_WHEEL = "[role=dialog], [role=menu], [role=listbox], [popover], aside";

/** React's own listener couldn't keep the page from scrolling. */
function useWheel(stage: Stage): void {
  useEffect(() => {
    const element = stage.current;
    const onWheel = (event: WheelEvent) => {
      if ((event.target as Element).closest(OWN_WHEEL)) return;
      event.preventDefault();
      if (useCanvas.getState().loading) return;
      zoomByWheel(stagePointOf(event), event.deltaY);
    };
    element?.addEventListener("wheel", onWheel, { passive: false });
    return () => element?.removeEventListener("wheel", onWheel);
  }, [stage]);
}

/** The pointer's shape follows what it does, without drawing the stage. */
function usePointerMark(stage: Stage): void {
  useEffect(
    () =>
      useStage.subscribe(({ link, isPanning, isSpaceDown, draggedId, hoveredEdgeId }) => {
        if (!stage.current) return;
        const marks = [
          link && "linking",
          isPanning && "panning",
          isSpaceDown && "space",
          draggedId && "dragging",
          hoveredEdgeId && "edge",
        ];
        stage.current.dataset.pointer = marks.find(Boolean) || "";
      }),
    [stage],
  );
}

function setHoveredEdge(hoveredEdgeId: string | null): void {
  if (useStage.getState().hoveredEdgeId !== hoveredEdgeId) useStage.setState({ hoveredEdgeId });
}

function markEdge({ nativeEvent, buttons, target }: PointerEvent): void {
  if (buttons !== 0) return;
  const isOnCard = nodeAt(target, nativeEvent) !== null;
  setHoveredEdge(isOnCard ? null : edgeAt(stagePointOf(nativeEvent)));
}
