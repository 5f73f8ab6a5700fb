import { downloadBlob } from "../../../browser/download.ts";
import { computeBounds, type Size } from "../../../canvas/geometry.ts";
import { drawPicture, type PictureContent } from "./drawPicture.ts";
import { safeFileName } from "./safeFileName.ts";
import { pictureColors } from "./themeColors.ts";

/** World pixels around the cards. */
const MARGIN = 80;
/** Pixels of the picture: they bound its memory, however large the canvas is. */
const LONGEST_SIDE = 5600;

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
  if (!surface) throw new Error("没有可用的绘图表面");
  const colors = pictureColors();
  surface.fillStyle = colors.background;
  surface.fillRect(0, 0, width, height);
  surface.scale(scale, scale);
  surface.translate(MARGIN - bounds.minX, MARGIN - bounds.minY);
  drawPicture(surface, content, colors);
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
  if (!picture) throw new Error("图片编码没有结果");
  downloadBlob(picture, `${safeFileName(title)}-创作画布.png`);
  return true;
}

/** At most twice the size of the world. */
export function pictureSize(bounds: Size): Size & { scale: number } {
  const [width, height] = [bounds.width + 2 * MARGIN, bounds.height + 2 * MARGIN];
  const scale = Math.min(2, LONGEST_SIDE / Math.max(width, height));
  return { scale, width: Math.ceil(width * scale), height: Math.ceil(height * scale) };
}
