import type {
  CanvasNode,
  CanvasNodeType,
  CanvasViewport,
} from "../../../../../shared/types/canvas.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "../../../canvas/cardSizes.ts";
import type { Size } from "../../../canvas/geometry.ts";

/** With more in view, each is too small to read. */
export const MOST_CARDS = 300;

/** Cards so near to the stage, in its pixels, are made before they come into view. */
const AHEAD = 80;
/** Those as far away as this may go. */
const FAR = 240;

/** Taking a card out costs less than making one. */
const GOING_PER_COMING = 3;

export interface CardsWanted {
  nodes: readonly CanvasNode[];
  filters: Readonly<Record<CanvasNodeType, boolean>>;
  viewport: CanvasViewport;
  stage: Size;
  /** Which have an element now. */
  shown: ReadonlySet<string>;
  /** Have an element wherever they are. */
  needed: readonly (string | null | undefined)[];
  /** Whether a card is in use, so that it has to stay. */
  isInUse: (nodeId: string) => boolean;
  /** How many may be made in this frame. */
  budget: number;
}

/** Which cards the next frame has as elements; more are to follow unless `isComplete`. */
export function nextCards(wanted: CardsWanted): { ids: ReadonlySet<string>; isComplete: boolean } {
  const { nodes, filters, viewport, stage, shown, needed, isInUse, budget } = wanted;
  const { x, y, zoom } = viewport;
  const ids = new Set<string>();
  const inView: string[] = [];
  const ahead: string[] = [];
  const far: string[] = [];
  for (const node of nodes) {
    const { id, type } = node;
    if (!filters[type]) continue;
    const left = x + node.x * zoom;
    const top = y + node.y * zoom;
    const distance = Math.max(
      -left - NODE_WIDTH[type] * zoom,
      left - stage.width,
      -top - NODE_HEIGHT[type] * zoom,
      top - stage.height,
    );
    if (distance < 0 || needed.includes(id)) inView.push(id);
    else if (distance < AHEAD) ahead.push(id);
    else if (distance > FAR) far.push(id);
    if (shown.has(id)) ids.add(id);
  }

  const isCrowded = inView.length > MOST_CARDS;
  const coming = (
    isCrowded ? inView.filter((id) => needed.includes(id)) : [...inView, ...ahead]
  ).filter((id) => !ids.has(id));
  const going = (isCrowded ? [...ids].filter((id) => !needed.includes(id)) : far).filter(
    (id) => ids.has(id) && !isInUse(id),
  );
  const gone = going.slice(0, budget * GOING_PER_COMING);
  const come = coming.slice(0, budget);
  for (const id of gone) ids.delete(id);
  for (const id of come) ids.add(id);
  const isUnchanged = come.length + gone.length === 0 && ids.size === shown.size;
  return {
    ids: isUnchanged ? shown : ids,
    isComplete: come.length === coming.length && gone.length === going.length,
  };
}
