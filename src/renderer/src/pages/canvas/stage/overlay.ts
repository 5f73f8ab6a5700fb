interface MenuPlace {
  /** The menu's corner in stage pixels. */
  x: number;
  y: number;
  maxHeight: number;
}

/** What lies over the stage. At most one of the four is open. */
export interface CanvasOverlayState {
  nodeMenu: (MenuPlace & { nodeId: string }) | null;
  /** With the point in the world under the click. */
  stageMenu: (MenuPlace & { worldX: number; worldY: number }) | null;
  edgeMenu: (MenuPlace & { edgeId: string }) | null;
  /** The node whose details are open. */
  detailId: string | null;
}

export type CanvasOverlayAction =
  | { type: "node-click" | "close-menu" | "close-detail" }
  | { type: "blank-click" | "escape" | "tab-change" }
  | { type: "open-detail"; nodeId: string }
  | ({ type: "open-node-menu" } & NonNullable<CanvasOverlayState["nodeMenu"]>)
  | ({ type: "open-stage-menu" } & NonNullable<CanvasOverlayState["stageMenu"]>)
  | ({ type: "open-edge-menu" } & NonNullable<CanvasOverlayState["edgeMenu"]>);

export const EMPTY_CANVAS_OVERLAY: CanvasOverlayState = {
  nodeMenu: null,
  stageMenu: null,
  edgeMenu: null,
  detailId: null,
};

/** Where nothing changes, the state that came in is answered. */
export function reduceCanvasOverlay(
  state: CanvasOverlayState,
  action: CanvasOverlayAction,
): CanvasOverlayState {
  const hasMenu = Boolean(state.nodeMenu || state.stageMenu || state.edgeMenu);
  switch (action.type) {
    case "node-click":
    case "close-menu":
      return hasMenu ? { ...EMPTY_CANVAS_OVERLAY, detailId: state.detailId } : state;
    case "close-detail":
      return state.detailId ? { ...state, detailId: null } : state;
    case "blank-click":
    case "escape":
    case "tab-change":
      return hasMenu || state.detailId ? EMPTY_CANVAS_OVERLAY : state;
    case "open-detail":
      return { ...EMPTY_CANVAS_OVERLAY, detailId: action.nodeId };
    case "open-node-menu": {
      const { type: _, ...nodeMenu } = action;
      return { ...EMPTY_CANVAS_OVERLAY, nodeMenu };
    }
    case "open-stage-menu": {
      const { type: _, ...stageMenu } = action;
      return { ...EMPTY_CANVAS_OVERLAY, stageMenu };
    }
    case "open-edge-menu": {
      const { type: _, ...edgeMenu } = action;
      return { ...EMPTY_CANVAS_OVERLAY, edgeMenu };
    }
    default:
      return state;
  }
}

/** Keeps a menu inside the stage; one that is too high scrolls. */
export function clampCanvasMenu({
  x,
  y,
  menuWidth,
  menuHeight,
  stageWidth,
  stageHeight,
  margin = 8,
}: {
  x: number;
  y: number;
  menuWidth: number;
  menuHeight: number;
  stageWidth: number;
  stageHeight: number;
  margin?: number;
}): MenuPlace {
  const within = (wanted: number, room: number) => {
    const start = Math.max(margin, Number.isFinite(wanted) ? Math.round(wanted) : margin);
    return Math.min(start, Math.max(margin, Math.round(room - margin)));
  };
  const top = within(y, stageHeight - menuHeight);
  return {
    x: within(x, stageWidth - menuWidth),
    y: top,
    maxHeight: Math.max(120, Math.floor(stageHeight - top - margin)),
  };
}
