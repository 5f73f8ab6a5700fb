import { clamp } from "./scene/camera.ts";
import { keyframeTotalSeconds, sampleDirector, stepTime } from "./scene/timeline.ts";
import { useDirector } from "./useDirector.ts";

/** Seconds; a late frame slows the playback down, it doesn't leap. */
const LONGEST_FRAME = 0.12;
/** Seconds by which an arrow key moves the playhead. */
const KEY_STEP = 0.5;

let frame = 0;

export function pause(): void {
  cancelAnimationFrame(frame);
  if (useDirector.getState().playing) useDirector.setState({ playing: false });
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
}

export function startScrub(ratio: number): void {
  pause();
  if (keyframeTotalSeconds(useDirector.getState().scene.keyframes) === 0) return;
  useDirector.setState({ scrubbing: true });
  scrubTo(ratio);
}

export function scrubTo(ratio: number): void {
  const { scrubbing, scene } = useDirector.getState();
  if (scrubbing) seekTo(clamp(ratio, 0, 1) * keyframeTotalSeconds(scene.keyframes));
}

export function endScrub(): void {
  if (useDirector.getState().scrubbing) useDirector.setState({ scrubbing: false });
}
