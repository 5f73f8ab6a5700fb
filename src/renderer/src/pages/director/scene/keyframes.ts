import { randomCharacters } from "../../../../../shared/randomCharacters.ts";
import type { DirectorKeyframe } from "../../../../../shared/types/workspace.ts";
import { clamp, clampCamera } from "./camera.ts";

/** What the creator may choose as a shot's camera move. It only names the shot. */
export const MOTION_OPTIONS = ["静止", "缓推", "缓拉", "环绕", "摇移", "升降", "手持"] as const;
export const DEFAULT_MOTION = MOTION_OPTIONS[0];

/** Seconds. */
export const DEFAULT_DURATION = 4;

let keyframeSeq = 0;

function newKeyframeId(): string {
  keyframeSeq += 1;
  return `kf-${Date.now().toString(36)}-${keyframeSeq}-${randomCharacters(3)}`;
}

export function clampDuration(durationSec: number): number {
  return clamp(durationSec, 0.5, 60);
}

export function createKeyframe(input: Partial<DirectorKeyframe>): DirectorKeyframe {
  return {
    id: input.id ?? newKeyframeId(),
    label: input.label?.trim() || "新镜头",
    camera: clampCamera(input.camera),
    prompt: input.prompt ?? "",
    durationSec: clampDuration(input.durationSec ?? DEFAULT_DURATION),
    motion: input.motion || DEFAULT_MOTION,
  };
}

/** The very same list when the keyframe can't go there. */
export function moveKeyframe(
  keyframes: DirectorKeyframe[],
  keyframeId: string,
  direction: -1 | 1,
): DirectorKeyframe[] {
  const from = keyframes.findIndex(({ id }) => id === keyframeId);
  const moved = keyframes[from];
  const neighbour = keyframes[from + direction];
  if (!moved || !neighbour) return keyframes;
  return keyframes.with(from, neighbour).with(from + direction, moved);
}

/** The very same list when the keyframe isn't in it. */
export function removeKeyframe(
  keyframes: DirectorKeyframe[],
  keyframeId: string,
): DirectorKeyframe[] {
  const rest = keyframes.filter(({ id }) => id !== keyframeId);
  return rest.length === keyframes.length ? keyframes : rest;
}
