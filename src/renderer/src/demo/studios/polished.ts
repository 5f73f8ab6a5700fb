/** Wordy, and the same said shorter. */
const SHORTER: readonly [RegExp, string][] = [
  [/(?:很(?:非常)+|(?:非常){2,})(?!规)的?/g, "很"],
  [/非常(?![规的])/g, "很"],
  [/(?<![弱俊])不禁/g, ""],
  [/(?:仿佛|好像)像?/g, "像"],
  [/似乎(?:像是|是|像)?/g, "像是"],
  [/(突然|忽然)之间/g, "$1"],
  [/已经/g, "已"],
  [/说道(?=[：:，。])/g, "说"],
  [/但是/g, "但"],
  [/的时候/g, "时"],
  [/(?<!有)没有(?=\p{Script=Han})(?!的)/gu, "没"],
  [/(?<=[听看望遇碰想提拿举抬放])([见到起出下])了(?=\p{Script=Han})/gu, "$1"],
];

/** The same text, a little tighter. */
export function polished(text: string): string {
  return SHORTER.reduce((all, [wordy, short]) => all.replace(wordy, short), text);
}
