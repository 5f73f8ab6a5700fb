import type { DirectorCamera } from "../../../../shared/types/workspace.ts";
import { pause } from "./playback.ts";
import { clamp, clampCamera, DEFAULT_CAMERA, DISTANCE, round1 } from "./scene/camera.ts";
import { keepShot, patchSelectedKeyframe } from "./sceneActions.ts";
import { endGesture, type Gesture, takeStepBack } from "./steps.ts";
import { useDirector } from "./useDirector.ts";

/** Degrees for each pixel of a drag. */
const AZIMUTH_PER_PIXEL = 0.34;
const ELEVATION_PER_PIXEL = 0.24;
/** Metres for each pixel of a wheel turn. */
const DISTANCE_PER_PIXEL = 0.0075;

/** Every pose given by hand goes through here, into the selected keyframe too. */
export function applyCamera(next: DirectorCamera): void {
  const camera = clampCamera(next);
  useDirector.setState({ camera });
  if (!useDirector.getState().playing) patchSelectedKeyframe({ camera });
}

function pose(change: Partial<DirectorCamera>, by?: Gesture): void {
  // First, or the keyframe wouldn't take it.
  pause();
  keepShot(["camera"], by);
  applyCamera({ ...useDirector.getState().camera, ...change });
}

/** Takes back whatever was changed last. */
export function takeBack(): void {
  pause();
  endStageDrag();
  takeStepBack();
}

export function setFov(fov: number): void {
  pose({ fov }, "fov");
}

export function resetCamera(): void {
  pose(DEFAULT_CAMERA);
}

/** Metres that the small steps of a touchpad have turned beyond the distance shown. */
let rest = 0;

export function turnWheel(pixels: number): void {
  pause();
  const { distance } = useDirector.getState().camera;
  const step = pixels * DISTANCE_PER_PIXEL;
  const wanted = clamp(distance + rest + step, DISTANCE.min, DISTANCE.max);
  const next = round1(wanted);
  rest = Math.abs(step) < 0.05 ? wanted - next : 0;
  if (next !== distance) pose({ distance: next }, "wheel");
}

interface Point {
  x: number;
  y: number;
}

let drag: { from: Point; azimuth: number; elevation: number; hasMoved: boolean } | null = null;

export function startStageDrag(from: Point): void {
  pause();
  const { azimuth, elevation } = useDirector.getState().camera;
  drag = { from, azimuth, elevation, hasMoved: false };
  useDirector.setState({ dragging: true });
}

export function dragTo({ x, y }: Point): void {
  // The page may have been left with the button down.
  if (!drag || !useDirector.getState().dragging) return;
  const right = x - drag.from.x;
  const down = y - drag.from.y;
  drag.hasMoved ||= right !== 0 || down !== 0;
  if (!drag.hasMoved) return;
  const azimuth = drag.azimuth + right * AZIMUTH_PER_PIXEL;
  const elevation = clamp(drag.elevation - down * ELEVATION_PER_PIXEL, -35, 55);
  pose({ azimuth, elevation }, "drag");
}

export function endStageDrag(): void {
  if (!drag) return;
  drag = null;
  endGesture();
  useDirector.setState({ dragging: false });
}
