import type { DirectorCamera } from "../../../../../shared/types/workspace.ts";
import { azimuthStep, clamp } from "../scene/camera.ts";

/** The side of the floor's squares: moved by one, it looks the same. A whole turn makes nine. */
const GRID = 64;

/** What a camera does to the stage, in CSS. */
export interface StageView {
  perspective: string;
  world: string;
  floor: string;
  grid: string;
}

/** `azimuth` takes the place of the camera's own, which begins again at 360. */
export function stageView(
  { elevation, distance, fov }: DirectorCamera,
  azimuth: number,
): StageView {
  const tilt = clamp(34 + elevation * 0.5, 24, 74);
  return {
    perspective: `${Math.round(2300 - fov * 17)}px`,
    world: `translate3d(0, 18px, ${-distance * 24}px) rotateX(${(elevation * 0.55).toFixed(2)}deg) rotateY(${(-azimuth).toFixed(2)}deg)`,
    floor: `perspective(1000px) rotateX(${tilt.toFixed(1)}deg)`,
    grid: `translateX(${((azimuth * 1.6) % GRID).toFixed(1)}px)`,
  };
}

/** The azimuth to draw next: past 0 it goes on, so that the way there is never a whole turn. */
export function drawnAzimuth(before: number, azimuth: number): number {
  return before + azimuthStep(before, azimuth);
}
