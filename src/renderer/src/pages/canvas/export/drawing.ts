import { cutText } from "../../../../../shared/text.ts";

type Surface = CanvasRenderingContext2D;

/** The text in one line of the current font; one that is too wide ends in "…". */
export function ellipsizeText(surface: Surface, text: string, width: number): string {
  const fits = (line: string) => surface.measureText(line).width <= width;
  if (!text || fits(text)) return text;
  const shortened = (length: number) => `${cutText(text, length)}…`;
  return shortened(longestFit(text.length, (length) => fits(shortened(length))));
}

/** The first lines of the text, broken between any two characters; nothing marks what is left out. */
export function wrapTextLines(
  surface: Surface,
  text: string,
  width: number,
  maxLines: number,
): string[] {
  const characters = [...text];
  const lines: string[] = [];
  let start = 0;
  while (start < characters.length && lines.length < maxLines) {
    // A line holds at least one character.
    const length = longestFit(
      characters.length - start,
      (count) =>
        count <= 1 ||
        surface.measureText(characters.slice(start, start + count).join("")).width <= width,
    );
    lines.push(characters.slice(start, start + length).join(""));
    start += length;
  }
  return lines;
}

/** The greatest whole number up to `most` that fits, where all smaller ones do. */
function longestFit(most: number, fits: (length: number) => boolean): number {
  let [low, high] = [0, 1];
  // Measuring takes as long as the text: a line is looked for among the short ones.
  while (high <= most && fits(high)) [low, high] = [high, high * 2];
  high = Math.min(high - 1, most);
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(middle)) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** Begins a closed path. */
export function roundRectPath(
  surface: Surface,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
): void {
  const corner = Math.min(radius, width / 2, height / 2);
  const [right, bottom] = [x + width, y + height];
  surface.beginPath();
  surface.moveTo(x + corner, y);
  surface.lineTo(right - corner, y);
  surface.quadraticCurveTo(right, y, right, y + corner);
  surface.lineTo(right, bottom - corner);
  surface.quadraticCurveTo(right, bottom, right - corner, bottom);
  surface.lineTo(x + corner, bottom);
  surface.quadraticCurveTo(x, bottom, x, bottom - corner);
  surface.lineTo(x, y + corner);
  surface.quadraticCurveTo(x, y, x + corner, y);
  surface.closePath();
}
