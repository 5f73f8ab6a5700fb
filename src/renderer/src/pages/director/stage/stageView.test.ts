/*
 * Pins the CSS that a camera yields and the angles drawn across the 0/360 seam.
 */
import { expect, test } from "vitest";
import { DEFAULT_CAMERA } from "../scene/camera.ts";
import { drawnAzimuth, stageView } from "./stageView.ts";

test("the stage follows the camera", () => {
  // Elevation 20 gives a floor tilt of 34 + 10 = 44, and 26 × 1.6 = 41.6 stays below one grid
  // square.
  expect(stageView({ ...DEFAULT_CAMERA, elevation: 20 }, 26)).toEqual({
    perspective: "1484px",
    world: "translate3d(0, 18px, -204px) rotateX(11.00deg) rotateY(-26.00deg)",
    floor: "perspective(1000px) rotateX(44.0deg)",
    grid: "translateX(41.6px)",
  });
});

test("past 0 and 360 the scene turns on, never back by a whole turn", () => {
  let drawn = 26;
  // Each angle starts from the one before, so order matters: 300 to 40 is 100 onward, hence 400.
  const shown = [14, 342, 360, 10, 190, 300, 40].map((azimuth) => {
    drawn = drawnAzimuth(drawn, azimuth);
    return drawn;
  });
  expect(shown).toEqual([14, -18, 0, 10, 190, 300, 400]);
});
