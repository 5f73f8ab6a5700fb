import { NAMES_ALONE_BELOW, OVERVIEW_ZOOM } from "../../../canvas/viewport.ts";

/** On the screen, in pixels. */
const SMALLEST_NAME = 12;

/**
 * Down to each of these zooms names keep one size: another one has every card laid out anew. Below the
 * last one no name fits into its card.
 */
const STEPS = [0.32, OVERVIEW_ZOOM, 0.16];

/** Above and below a name that stands alone, and the height of its lines: as the cards' style has it. */
const FRAME = 16;
const LINE_HEIGHT = 1.12;

/** In world pixels, of cards that are nothing but a name; 0 where they are a spot in their tone. */
function nameSize(zoom: number): number {
  const step = STEPS.find((lowest) => zoom >= lowest);
  return step ? Math.ceil(SMALLEST_NAME / step) : 0;
}

/** Far out a card is its name alone, in large letters. Answers whether that is a change. */
export function showNameAlone(card: HTMLElement, zoom: number): boolean {
  const size = nameSize(zoom);
  const far = zoom < NAMES_ALONE_BELOW ? String(size) : undefined;
  if (card.dataset.far === far) return false;
  if (far === undefined) delete card.dataset.far;
  else card.dataset.far = far;
  if (size === 0) return true;
  card.style.setProperty("--name-size", `${size}px`);
  const lines = Math.floor((Number.parseFloat(card.style.height) - FRAME) / (size * LINE_HEIGHT));
  card.style.setProperty("--name-lines", String(Math.max(1, lines)));
  return true;
}

/** Changes some of the cards, for each is laid out anew; answers whether more are to follow. */
export function showNames(cards: Iterable<HTMLElement>, zoom: number, most: number): boolean {
  let changes = 0;
  for (const card of cards) {
    if (showNameAlone(card, zoom)) changes += 1;
    if (changes >= most) return true;
  }
  return false;
}
