import { expect, test } from "vitest";
import { nodeSettingsWidth, placeNodeSettings } from "./settingsPlace.ts";

test("the panel keeps to the stage and to the side with more room", () => {
  const widths = [0, 300, 391, 392, 400, 423, 424, 1000].map(nodeSettingsWidth);
  expect(widths).toEqual([392, 280, 359, 360, 368, 391, 392, 392]);

  const place = (y: number, height = 800, width = 1200, more = {}) =>
    placeNodeSettings({
      node: { type: "text", x: 100, y },
      nodeHeight: 148,
      viewport: { x: 0, y: 0, zoom: 1 },
      stage: { width, height },
      ...more,
    });
  expect(place(100)).toEqual({ left: 24, top: 260, width: 392, maxHeight: 532, above: false });
  expect(place(600)).toEqual({ left: 24, top: 266, width: 392, maxHeight: 314, above: true });
  // A low panel fits between two pixels, too.
  expect(place(600.6, 800, 1200, { panelHeight: 200 })).toMatchObject({ left: 24, above: true });
  // Too little room on both sides of the card: the far side of the stage.
  expect(place(200, 600)).toEqual({ left: 800, top: 8, width: 392, maxHeight: 584, above: false });
  // Where that side would cover the card it scrolls below it, unless that is much too low.
  const below = { left: 24, top: 310, width: 392, maxHeight: 152, above: false };
  expect(place(150, 470, 650)).toEqual(below);
  expect(place(150, 450, 650)).toMatchObject({ left: 250, top: 8, maxHeight: 434 });
  // Bars at the lower end stay free, as long as the card does.
  expect(place(200, 600, 650, { bars: 68 })).toMatchObject({ top: 8, maxHeight: 172, above: true });
  expect(place(150, 470, 650, { bars: 68 })).toEqual(below);
});
