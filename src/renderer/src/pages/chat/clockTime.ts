const CLOCK = new Intl.DateTimeFormat("zh-CN", {
  hour: "2-digit",
  minute: "2-digit",
  // The 24-hour cycles differ at midnight.
  hourCycle: "h23",
});

/** The local time of an ISO time as "HH:MM"; nothing for an invalid one. */
export function clockTime(iso: string): string {
  const time = new Date(iso);
  return Number.isNaN(time.getTime()) ? "" : CLOCK.format(time);
}
