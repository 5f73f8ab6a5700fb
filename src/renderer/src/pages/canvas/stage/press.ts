/*
 * Turns presses, double clicks and menu requests on the canvas into gestures, selections and
 * overlay changes. The pointer handlers look for a card first and for a line second; what remains
 * counts as empty ground. Selection goes to the canvas store, menus and details to the stage's
 * overlay, so most paths write to both.
 */
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { edgeAt } from "../ground/pressableLines.ts";
import { isInGesture, startLink, startNodeDrag, startPan } from "./gestures.ts";
import { nodeAt } from "./nodeAt.ts";
import { clampCanvasMenu } from "./overlay.ts";
import { stagePointOf, takeFocus, worldPointOf } from "./stagePoint.ts";
import { stageSize } from "./stageSize.ts";
import { changeOverlay, useStage } from "./useStage.ts";
import { fitViewAt } from "./viewActions.ts";

const MAIN_BUTTON = 0;
const MIDDLE_BUTTON = 1;

/** Buttons and players on a card are used, not dragged. */
export function isControl(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest("button, audio, video") !== null;
}

function portAt(target: EventTarget | null): string | undefined {
  return target instanceof Element
    ? target.closest<HTMLElement>("[data-port]")?.dataset.port
    : undefined;
}

/** A press on the canvas itself: on its ground, a line or a card. */
export function pressCanvas(event: PointerEvent): void {
  const { target, button } = event;
  const port = portAt(target);
  // A port inside a button still counts as a port; without the second test no link could start
  // there.
  if (isControl(target) && !port) return;
  const pans = button === MIDDLE_BUTTON || useStage.getState().isSpaceDown;
  // With Space held the main button pans as well; higher buttons never do, and end at the next
  // check.
  if (pans && button <= MIDDLE_BUTTON) {
    startPan(event);
    return;
  }
  if (button !== MAIN_BUTTON) return;

  const nodeId = nodeAt(target, event);
  if (nodeId) {
    // A press on any other port does nothing, but still returns, so that it neither drags the card
    // nor pans.
    if (port === "out") startLink(nodeId, event);
    else if (!port) startNodeDrag(nodeId, event);
    return;
  }
  const edgeId = edgeAt(stagePointOf(event));
  if (edgeId) {
    event.preventDefault();
    takeFocus(target);
    useCanvas.getState().selectEdge(edgeId);
    changeOverlay({ type: "close-menu" });
    return;
  }
  // Closes the details along with any menu, which startPan alone would not do: it only closes
  // menus.
  changeOverlay({ type: "blank-click" });
  useCanvas.getState().select(null);
  startPan(event);
}

export function doubleClickCanvas(event: MouseEvent): void {
  if (isControl(event.target)) return;
  const nodeId = nodeAt(event.target, event);
  const point = stagePointOf(event);
  // A double click on a line is left without effect; only empty ground fits the view.
  if (nodeId) openDetail(nodeId);
  else if (!edgeAt(point)) fitViewAt(point);
}

export function openDetail(nodeId: string): void {
  useCanvas.getState().select(nodeId);
  changeOverlay({ type: "open-detail", nodeId });
}

/** Estimates: they keep the menu inside the stage. */
const MENU_SIZE = {
  node: { menuWidth: 236, menuHeight: 372 },
  stage: { menuWidth: 252, menuHeight: 420 },
  edge: { menuWidth: 188, menuHeight: 84 },
};

/**
 * On a stage of 1000 by 700 an edge menu wanted at (950, 690) lands at (804, 608).
 */
function menuPlace(menu: keyof typeof MENU_SIZE, pointer: MouseEvent) {
  const { width: stageWidth, height: stageHeight } = stageSize.getState();
  return clampCanvasMenu({
    ...stagePointOf(pointer),
    ...MENU_SIZE[menu],
    stageWidth,
    stageHeight,
  });
}

/** The menu of what is under the pointer. */
export function openMenuAt(event: MouseEvent): void {
  event.preventDefault();
  // Comes after preventDefault, so the browser's own menu stays away during a gesture as well.
  if (isInGesture()) return;
  const nodeId = nodeAt(event.target, event);
  if (nodeId) {
    openNodeMenu(nodeId, event);
    return;
  }
  const { select, selectEdge } = useCanvas.getState();
  const point = stagePointOf(event);
  const edgeId = edgeAt(point);
  if (edgeId) {
    selectEdge(edgeId);
    changeOverlay({ type: "open-edge-menu", edgeId, ...menuPlace("edge", event) });
    return;
  }
  select(null);
  // The menu is placed in stage pixels, but the clicked spot is kept in world units, which stay
  // valid when the view moves.
  const { x, y } = worldPointOf(point);
  changeOverlay({
    type: "open-stage-menu",
    worldX: Math.round(x),
    worldY: Math.round(y),
    ...menuPlace("stage", event),
  });
}

export function openNodeMenu(nodeId: string, pointer: MouseEvent): void {
  useCanvas.getState().select(nodeId);
  changeOverlay({ type: "open-node-menu", nodeId, ...menuPlace("node", pointer) });
}
