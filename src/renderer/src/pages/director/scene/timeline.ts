import type { DirectorCamera, DirectorKeyframe } from "../../../../../shared/types/workspace.ts";
import { clamp, clamp01, clampCamera, interpolateCamera, smoothstep } from "./camera.ts";
import { DEFAULT_DURATION } from "./keyframes.ts";
import { formatSeconds } from "./timeText.ts";

type Keyframes = readonly DirectorKeyframe[];

export interface DirectorSample {
  camera: DirectorCamera;
  /** The keyframe whose segment holds the time. */
  keyframeIndex: number;
  /** The same one in the last segment. */
  nextIndex: number;
  /** How much of the segment is over, from 0 to 1; not eased. */
  progress: number;
  label: string;
  nextLabel: string;
}

/** Seconds on the timeline: never zero, whatever a file says. */
export function keyframeDuration({ durationSec }: DirectorKeyframe): number {
  return Math.max(0.2, Number.isFinite(durationSec) ? durationSec : DEFAULT_DURATION);
}

export function keyframeTotalSeconds(keyframes: Keyframes): number {
  return keyframes.reduce((total, keyframe) => total + keyframeDuration(keyframe), 0);
}

export function keyframeStarts(keyframes: Keyframes): number[] {
  let next = 0;
  return keyframes.map((keyframe) => {
    const start = next;
    next += keyframeDuration(keyframe);
    return start;
  });
}

/** A time on a boundary belongs to the later keyframe; -1 without any. */
export function keyframeIndexAtTime(keyframes: Keyframes, time: number): number {
  let end = 0;
  const index = keyframes.findIndex((keyframe) => {
    end += keyframeDuration(keyframe);
    return end > Math.max(0, time);
  });
  return index < 0 ? keyframes.length - 1 : index;
}

/** Where the camera is at a time; playback, scrubbing and the keys all ask here. */
export function sampleDirector(keyframes: Keyframes, time: number): DirectorSample | null {
  const total = keyframeTotalSeconds(keyframes);
  const t = clamp(Number.isFinite(time) ? time : 0, 0, total);
  const keyframeIndex = keyframeIndexAtTime(keyframes, t);
  const keyframe = keyframes[keyframeIndex];
  if (!keyframe) return null;

  const next = keyframes[keyframeIndex + 1];
  const start = keyframeStarts(keyframes)[keyframeIndex] ?? 0;
  const progress = t >= total ? 1 : clamp01((t - start) / keyframeDuration(keyframe));
  const camera = clampCamera(keyframe.camera);
  return {
    camera: next
      ? interpolateCamera(camera, clampCamera(next.camera), smoothstep(progress))
      : camera,
    keyframeIndex,
    nextIndex: next ? keyframeIndex + 1 : keyframeIndex,
    progress,
    label: keyframe.label,
    nextLabel: (next ?? keyframe).label,
  };
}

export function stepTime(current: number, total: number, delta: number): number {
  return clamp(current + delta, 0, Math.max(0, total));
}

/** The shot that the picture belongs to: from halfway on, the next one. */
export function shownKeyframe(keyframes: Keyframes, time: number): DirectorKeyframe | undefined {
  const sample = sampleDirector(keyframes, time);
  if (!sample) return undefined;
  return keyframes[sample.progress < 0.5 ? sample.keyframeIndex : sample.nextIndex];
}

export function captionLabel(keyframes: Keyframes, time: number): string {
  return shownKeyframe(keyframes, time)?.label ?? "自由视角";
}

export function captionLine(keyframes: Keyframes, time: number): string {
  if (keyframes.length === 0) return "暂无关键帧";
  const position = keyframeIndexAtTime(keyframes, time) + 1;
  return `${formatSeconds(time)} · 镜头 ${position} / ${keyframes.length}`;
}
