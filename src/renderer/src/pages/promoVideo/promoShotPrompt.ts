import {
  composeShotPrompt,
  EXPORTED_SHOT_SECONDS,
  shotDuration,
} from "../../product/shotPrompt.ts";
import type { PromoRequest } from "./request.ts";
import type { PromoShot } from "./storyboard.ts";

export function promoShotPrompt(
  request: PromoRequest,
  shot: PromoShot,
  unknownSeconds = EXPORTED_SHOT_SECONDS,
): string {
  return composeShotPrompt({
    visual: shot.visual,
    copy: shot.copy,
    transition: shot.transition,
    sound: shot.sound,
    time: shot.time,
    ratio: request.ratio,
    durationSec: shotDuration(shot, unknownSeconds),
    productName: request.productName,
    styleHint: request.styles.join(" / "),
  });
}
