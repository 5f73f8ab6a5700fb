/*
 * Paints the nodes of the shown types as small boxes in their tones, and lays a frame over them
 * for the part of the world that the stage shows. React renders the elements only; `draw`, called
 * on changes of the view and of the theme, paints the canvas and styles the frame through refs.
 * The bounds last painted stay in `drawn`, which places the frame and turns a click back into a
 * point of the world, so that both agree with the picture even when nodes have moved since.
 */
import { Map as MapIcon } from "lucide-react";
import { type MouseEvent, useLayoutEffect, useRef } from "react";
import type { CanvasNode } from "../../../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import { computeBounds } from "../../../canvas/geometry.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { groundColors, onThemeChange } from "../ground/groundColors.ts";
import { followView } from "../stage/followView.ts";
import { keepMiniMap } from "../stage/freeStage.ts";
import { stageSize } from "../stage/stageSize.ts";
import { useStage } from "../stage/useStage.ts";
import { centreOn } from "../stage/viewActions.ts";
import styles from "./CanvasMiniMap.module.css";
import { MAP_SIZE, type MapScale, mapScale, worldPointOnMap } from "./miniMapScale.ts";

const SMALLEST_FRAME = 6;

function drawNodes(
  surface: CanvasRenderingContext2D,
  nodes: readonly CanvasNode[],
  { scale, offsetX, offsetY }: MapScale,
): void {
  const { tones } = groundColors();
  // The canvas has MAP_SIZE times the device's pixel ratio in pixels, so everything below is given
  // in units of MAP_SIZE. Setting the transform, not multiplying it, keeps repaints from adding
  // up.
  surface.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0);
  surface.clearRect(0, 0, MAP_SIZE.width, MAP_SIZE.height);
  surface.globalAlpha = 0.7;
  for (const { type, x, y } of nodes) {
    surface.fillStyle = tones[type];
    // At least 3 by 2, or cards would vanish in a wide world: one 300 wide would be 1.5 at a scale
    // of 0.005.
    surface.fillRect(
      x * scale + offsetX,
      y * scale + offsetY,
      Math.max(3, NODE_WIDTH[type] * scale),
      Math.max(2, NODE_HEIGHT[type] * scale),
    );
  }
}

/** All shown nodes at a glance, and what of them the stage shows. A click goes there. */
export function CanvasMiniMap() {
  // The selector gives a boolean, so moving nodes doesn't render this anew; without a shown node
  // there is no map.
  const isShown = useCanvas(({ nodes, filters }) => nodes.some(({ type }) => filters[type]));
  return isShown && <MiniMap />;
}

function MiniMap() {
  const map = useRef<HTMLCanvasElement>(null);
  const frame = useRef<HTMLElement>(null);
  const drawn = useRef(computeBounds([]));

  useLayoutEffect(() => {
    // The nodes and filters last painted, compared by identity; empty means that the next call has
    // to paint.
    let sources: unknown[] = [];

    /** Once for each change of the nodes, not at every step of a drag. */
    function draw(): void {
      const { nodes, filters, viewport } = useCanvas.getState();
      const isNew = nodes !== sources[0] || filters !== sources[1];
      // `sources` stays as it was during a drag, so the first call after it still sees the change.
      if (isNew && (sources.length === 0 || !useStage.getState().draggedId)) {
        sources = [nodes, filters];
        const shown = nodes.filter(({ type }) => filters[type]);
        drawn.current = computeBounds(shown);
        const surface = map.current?.getContext("2d");
        if (surface) drawNodes(surface, shown, mapScale(drawn.current));
      }
      const { scale, offsetX, offsetY } = mapScale(drawn.current);
      const { width, height } = stageSize.getState();
      // Map units for one pixel of the stage: at a scale of 0.1 and a zoom of 0.5 it is 0.2, and a
      // stage 800 wide gets a frame of 160.
      const perPixel = scale / viewport.zoom;
      if (!frame.current) return;
      Object.assign(frame.current.style, {
        transform: `translate(${offsetX - viewport.x * perPixel}px, ${offsetY - viewport.y * perPixel}px)`,
        width: `${Math.max(SMALLEST_FRAME, width * perPixel)}px`,
        height: `${Math.max(SMALLEST_FRAME, height * perPixel)}px`,
      });
    }

    const stops = [
      followView(draw),
      onThemeChange(() => {
        // The tones are read while painting, so the same nodes have to be painted again, even
        // during a drag.
        sources = [];
        draw();
      }),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  function goThere({ currentTarget, clientX, clientY }: MouseEvent) {
    const { left, top } = currentTarget.getBoundingClientRect();
    centreOn(worldPointOnMap({ x: clientX - left, y: clientY - top }, drawn.current));
  }

  return (
    <div ref={keepMiniMap} className={styles.map} title="mini 地图 · 点击跳转">
      <p>
        <MapIcon aria-hidden />
        导航
      </p>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: by keyboard the cards themselves lead there */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the same */}
      <div className={styles.box} onClick={goThere}>
        <canvas
          ref={map}
          width={MAP_SIZE.width * devicePixelRatio}
          height={MAP_SIZE.height * devicePixelRatio}
        />
        <i ref={frame} />
      </div>
    </div>
  );
}
