import { downloadBlob } from "../../../browser/download.ts";
import { computeBounds, type Size } from "../../../canvas/geometry.ts";
import { drawPicture, type PictureContent } from "./drawPicture.ts";
import { pictureColors } from "./pictureColors.ts";
import { titleInName } from "./titleInName.ts";

/** World pixels around the cards. */
const MARGIN = 80;
/** Pixels of the picture; a square of them bounds its memory, however large the canvas is. */
const USUAL_SIDE = 5600;
/** Below this scale nobody can read a title. */
const READABLE_SCALE = 0.5;
/** What every engine and viewer takes. */
const LONGEST_SIDE = 32_767;

/**
 * Draws the whole canvas afresh and offers the picture as a file. False when there is nothing to draw;
 * fails when no picture came of it.
 */
export async function exportCanvasPng({
  title,
  ...content
}: PictureContent & { title: string }): Promise<boolean> {
  const bounds = computeBounds(content.nodes);
  if (bounds.width <= 0 || bounds.height <= 0) return false;
  const { scale, width, height } = pictureSize(bounds);
  const canvas = Object.assign(document.createElement("canvas"), { width, height });
  const surface = canvas.getContext("2d");
  if (!surface) throw new Error("no 2D surface");
  const colors = pictureColors();
  surface.fillStyle = colors.background;
  surface.fillRect(0, 0, width, height);
  surface.scale(scale, scale);
  surface.translate(MARGIN - bounds.minX, MARGIN - bounds.minY);
  await drawPicture(surface, content, colors);
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!picture) throw new Error("the encoder gave no picture");
  downloadBlob(picture, titleInName(title), "-创作画布.png");
  return true;
}

/**
 * At most twice the size of the world. A long work is a tall, narrow column: it may grow past the usual
 * side, so that it can be read, while it takes no more memory than a square picture.
 */
export function pictureSize(bounds: Size): Size & { scale: number } {
  const [width, height] = [bounds.width + 2 * MARGIN, bounds.height + 2 * MARGIN];
  const longer = Math.max(width, height);
  const usual = Math.min(2, USUAL_SIDE / longer);
  const possible = Math.min(USUAL_SIDE / Math.sqrt(width * height), LONGEST_SIDE / longer);
  const scale = Math.max(usual, Math.min(READABLE_SCALE, possible));
  return { scale, width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
}
