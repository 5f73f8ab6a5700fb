/*
 * Writes the labels of edges by copying small prepared pictures instead of stroking text in each
 * frame. A stamp depends on word, zoom and colours; the map is keyed by the word alone, so
 * drawLabels empties it whenever one of the other two changes.
 */
import type { CanvasViewport } from "../../../../../shared/types/canvas.ts";
import type { EdgeLine } from "./edgeLines.ts";
import type { GroundColors } from "./groundColors.ts";

/** In world pixels. */
const TEXT_SIZE = 11;
const HALO = 4;
const ABOVE_LINE = 6;

const SMALLEST_READABLE = 5;

interface Stamp {
  picture: HTMLCanvasElement;
  width: number;
  height: number;
}

/** Most links bear the same word: its halo is drawn once for each size. */
const stamps = new Map<string, Stamp>();
let stampsAre: { zoom: number; colors: GroundColors } | null = null;

function makeStamp(label: string, zoom: number, colors: GroundColors): Stamp {
  const picture = document.createElement("canvas");
  const surface = picture.getContext("2d");
  const font = `${TEXT_SIZE * zoom}px ${getComputedStyle(document.body).fontFamily}`;
  if (surface) surface.font = font;
  // Room for the halo on both sides of the word.
  const width = (surface?.measureText(label).width ?? 0) + 2 * HALO * zoom;
  const height = (TEXT_SIZE * 1.3 + 2 * HALO) * zoom;
  picture.width = Math.ceil(width * devicePixelRatio);
  picture.height = Math.ceil(height * devicePixelRatio);
  if (surface) {
    surface.scale(devicePixelRatio, devicePixelRatio);
    // Setting the picture's size has reset the surface, the font used for measuring included.
    surface.font = font;
    surface.lineJoin = "round";
    surface.lineWidth = HALO * zoom;
    surface.strokeStyle = colors.ground;
    surface.fillStyle = colors.label;
    const [left, baseline] = [HALO * zoom, (HALO + TEXT_SIZE) * zoom];
    // The halo goes first, so that the letters lie on top of it.
    surface.strokeText(label, left, baseline);
    surface.fillText(label, left, baseline);
  }
  return { picture, width, height };
}

/** The words of links, over the middle of their lines. */
export function drawLabels(
  surface: CanvasRenderingContext2D,
  lines: readonly EdgeLine[],
  { x, y, zoom }: CanvasViewport,
  colors: GroundColors,
): void {
  // With these sizes, labels vanish below a zoom of about 0.45.
  if (TEXT_SIZE * zoom < SMALLEST_READABLE) return;
  if (stampsAre?.zoom !== zoom || stampsAre.colors !== colors) stamps.clear();
  stampsAre = { zoom, colors };
  for (const { label, startX, startY, endX, endY } of lines) {
    if (!label) continue;
    const stamp = stamps.get(label) ?? makeStamp(label, zoom, colors);
    stamps.set(label, stamp);
    const { picture, width, height } = stamp;
    const left = x + ((startX + endX) / 2) * zoom - width / 2;
    const baseline = y + ((startY + endY) / 2 - ABOVE_LINE) * zoom;
    // Takes off the same distance at which makeStamp put the baseline, so the word sits on the
    // baseline computed here.
    surface.drawImage(picture, left, baseline - (HALO + TEXT_SIZE) * zoom, width, height);
  }
}
