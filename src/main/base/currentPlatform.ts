import type { Platform } from "./platform.ts";

let current: Platform | null = null;

export function setPlatform(platform: Platform): void {
  current = platform;
}

/** The desktop that this core runs on. Not to be asked while modules load. */
export function platform(): Platform {
  if (!current) throw new Error("the core has not started");
  return current;
}
