import { clamp } from "./scene/camera.ts";
import { keyframeTotalSeconds, sampleDirector, shownKeyframe, stepTime } from "./scene/timeline.ts";
import { useDirector } from "./useDirector.ts";

/** Seconds; a late frame slows the playback down, it doesn't leap. */
const LONGEST_FRAME = 0.12;
/** Seconds by which an arrow key moves the playhead. */
const KEY_STEP = 0.5;

let frame = 0;

/** The creator goes on with the shot that the stage names. Time and view stay. */
function selectShown(): void {
  const { scene, currentSec } = useDirector.getState();
  const shown = shownKeyframe(scene.keyframes, currentSec);
  if (shown) useDirector.setState({ selectedId: shown.id });
}

export function pause(): void {
  cancelAnimationFrame(frame);
  if (!useDirector.getState().playing) return;
  useDirector.setState({ playing: false });
  selectShown();
}

export function togglePlayback(): void {
  const { playing, scene, currentSec } = useDirector.getState();
  if (playing) {
    pause();
    return;
  }
  const total = keyframeTotalSeconds(scene.keyframes);
  if (total === 0) return;
  if (currentSec >= total - 0.05) seekTo(0);
  useDirector.setState({ playing: true });
  let before = performance.now();

  function advance(now: number): void {
    const passed = clamp((now - before) / 1000, 0, LONGEST_FRAME);
    before = now;
    const { keyframes } = useDirector.getState().scene;
    const end = keyframeTotalSeconds(keyframes);
    seekTo(useDirector.getState().currentSec + passed);
    if (useDirector.getState().currentSec >= end - 0.0001) pause();
    else frame = requestAnimationFrame(advance);
  }
  frame = requestAnimationFrame(advance);
}

/** Shows the camera of a time; no keyframe changes. */
export function seekTo(time: number): void {
  const { keyframes } = useDirector.getState().scene;
  const currentSec = clamp(time, 0, keyframeTotalSeconds(keyframes));
  const sample = sampleDirector(keyframes, currentSec);
  useDirector.setState({ currentSec, ...(sample && { camera: sample.camera }) });
}

export function stepPlayhead(direction: -1 | 1): void {
  pause();
  const { currentSec, scene } = useDirector.getState();
  const total = keyframeTotalSeconds(scene.keyframes);
  seekTo(stepTime(currentSec, total, direction * KEY_STEP));
  selectShown();
}

export function startScrub(time: number): void {
  pause();
  if (keyframeTotalSeconds(useDirector.getState().scene.keyframes) === 0) return;
  useDirector.setState({ scrubbing: true });
  seekTo(time);
}

export function scrubTo(time: number): void {
  if (useDirector.getState().scrubbing) seekTo(time);
}

export function endScrub(): void {
  if (!useDirector.getState().scrubbing) return;
  useDirector.setState({ scrubbing: false });
  selectShown();
}
