import type { SelectOption } from "../../widgets/Select.tsx";

/** What both video channels can be asked for. */
export const VIDEO_RATIOS: readonly SelectOption<string>[] = [
  { value: "16:9", label: "16:9（横屏）" },
  { value: "9:16", label: "9:16（竖屏短剧）" },
  ...["1:1", "4:3", "3:4", "21:9"].map((value) => ({ value, label: value })),
];

export const VIDEO_DURATIONS: readonly SelectOption<string>[] = [5, 10, 15, 20, 30].map(
  (seconds) => ({ value: String(seconds), label: `${seconds} 秒` }),
);

/** The options with the stored value among them, which an older version may have written. */
export function withStored(
  options: readonly SelectOption<string>[],
  stored: string,
): readonly SelectOption<string>[] {
  const isKnown = options.some(({ value }) => value === stored);
  return isKnown ? options : [...options, { value: stored, label: stored }];
}
