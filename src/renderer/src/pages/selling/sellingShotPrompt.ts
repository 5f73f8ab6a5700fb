import { toldIn } from "../../../../shared/saysNothing.ts";
import {
  composeShotPrompt,
  EXPORTED_SHOT_SECONDS,
  SHOWN_SHOT_SECONDS,
  shotDuration,
} from "../../product/shotPrompt.ts";
import { type SellingRequest, sellingPlatformMeta, sellingStyleMeta } from "./request.ts";
import type { SellingShot } from "./storyboard.ts";

/** The prompt as it is exported. */
export function sellingShotPrompt(
  request: SellingRequest,
  shot: SellingShot,
  unknownSeconds = EXPORTED_SHOT_SECONDS,
): string {
  const { label: style } = sellingStyleMeta(request.style);
  const { label: platform } = sellingPlatformMeta(request.platform);
  const voiceover = toldIn(shot.voiceover);
  return composeShotPrompt({
    visual: shot.visual,
    copy: toldIn(shot.subtitle) || voiceover,
    sound: voiceover && `口播：${voiceover}`,
    time: shot.time,
    ratio: "9:16",
    durationSec: shotDuration(shot, unknownSeconds),
    productName: request.productName,
    styleHint: `${style} · ${platform}`,
  });
}

/** The prompt as the page copies and sends it: with what keeps the product the same. */
export function lockedShotPrompt(request: SellingRequest, shot: SellingShot): string {
  const lock = toldIn(shot.productLock);
  const visual = toldIn(shot.visual) + (lock && `；商品锁定：${lock}`);
  return sellingShotPrompt(request, { ...shot, visual }, SHOWN_SHOT_SECONDS);
}
