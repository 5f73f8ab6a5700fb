import { isRecord } from "../../../../../shared/isRecord.ts";
import type { DirectorCamera } from "../../../../../shared/types/workspace.ts";

export const DEFAULT_CAMERA: DirectorCamera = {
  azimuth: 26,
  elevation: 10,
  distance: 8.5,
  fov: 48,
};

export const DISTANCE = { min: 2, max: 30 };
export const FOV = { min: 18, max: 100 };

export function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value));
}

export function clamp01(value: number): number {
  return clamp(value, 0, 1);
}

/** One decimal; halves go up. */
export function round1(value: number): number {
  return Math.round(value * 10) / 10;
}

function normalizeAzimuth(degrees: number): number {
  if (!Number.isFinite(degrees)) return DEFAULT_CAMERA.azimuth;
  return ((degrees % 360) + 360) % 360;
}

/** The shorter way from one azimuth to another, with its direction. */
export function azimuthStep(from: number, to: number): number {
  const step = normalizeAzimuth(to) - normalizeAzimuth(from);
  if (step > 180) return step - 360;
  return step < -180 ? step + 360 : step;
}

/** Repairs what may come from a file: every field in its range, with one decimal. */
export function clampCamera(stored: unknown): DirectorCamera {
  const camera = isRecord(stored) ? stored : {};
  const field = (name: keyof DirectorCamera) => {
    const value = camera[name];
    return Number.isFinite(value) ? (value as number) : DEFAULT_CAMERA[name];
  };
  return {
    azimuth: round1(normalizeAzimuth(field("azimuth"))),
    elevation: round1(clamp(field("elevation"), -89, 89)),
    distance: round1(clamp(field("distance"), DISTANCE.min, DISTANCE.max)),
    fov: round1(clamp(field("fov"), FOV.min, FOV.max)),
  };
}

export function interpolateAzimuth(from: number, to: number, t: number): number {
  return normalizeAzimuth(normalizeAzimuth(from) + azimuthStep(from, to) * clamp01(t));
}

function lerpNumber(from: number, to: number, t: number): number {
  return from + (to - from) * clamp01(t);
}

export function interpolateCamera(
  from: DirectorCamera,
  to: DirectorCamera,
  t: number,
): DirectorCamera {
  return clampCamera({
    azimuth: interpolateAzimuth(from.azimuth, to.azimuth, t),
    elevation: lerpNumber(from.elevation, to.elevation, t),
    distance: lerpNumber(from.distance, to.distance, t),
    fov: lerpNumber(from.fov, to.fov, t),
  });
}

/** Starts and ends without speed. */
export function smoothstep(t: number): number {
  const k = clamp01(t);
  return k * k * (3 - 2 * k);
}
