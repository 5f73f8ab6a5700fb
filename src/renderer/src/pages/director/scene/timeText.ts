function seconds(value: number): number {
  return Number.isFinite(value) && value > 0 ? value : 0;
}

/** "01:05.3" */
export function formatSeconds(value: number): string {
  const tenths = Math.round(seconds(value) * 10);
  const minutes = Math.floor(tenths / 600);
  const rest = ((tenths % 600) / 10).toFixed(1);
  return `${String(minutes).padStart(2, "0")}:${rest.padStart(4, "0")}`;
}

/** "4.0s" */
export function formatDuration(value: number): string {
  return `${seconds(value).toFixed(1)}s`;
}
