import type { SellingScript } from "./script.ts";
import type { SellingShot } from "./storyboard.ts";

interface WrittenWork {
  script: SellingScript | null;
  shots: readonly SellingShot[];
  /** The replies, for what couldn't be read from them. */
  rawScript: string;
  rawStoryboard: string;
}

/** All that is scanned for risky words while the creator works on it. */
export function scanText({ script, shots, rawScript, rawStoryboard }: WrittenWork): string {
  const spoken = script
    ? [
        script.hook,
        script.points.join("；"),
        script.voiceover,
        script.subtitles.join("；"),
        script.cta,
      ]
    : [rawScript];
  const shown = shots.flatMap((shot) => [
    shot.visual,
    shot.voiceover,
    shot.subtitle,
    shot.productLock,
    shot.point,
  ]);
  return [...spoken, ...(shots.length > 0 ? shown : [rawStoryboard])].filter(Boolean).join("\n");
}
