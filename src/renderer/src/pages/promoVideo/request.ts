export const PROMO_RATIOS = ["16:9", "9:16", "1:1"] as const;
export type PromoRatio = (typeof PROMO_RATIOS)[number];

export const PROMO_RATIO_META: Record<PromoRatio, { label: string; desc: string }> = {
  "16:9": { label: "横屏 16:9", desc: "官网 / B 站 / 发布会大屏" },
  "9:16": { label: "竖屏 9:16", desc: "抖音 / 视频号 / 朋友圈" },
  "1:1": { label: "方形 1:1", desc: "信息流 / 电商主图视频" },
};

/** In seconds. */
export const PROMO_DURATIONS = [15, 30, 60] as const;
export type PromoDuration = (typeof PROMO_DURATIONS)[number];

export const PROMO_STYLES = ["科技", "热血", "治愈", "国风", "极简"] as const;
export type PromoStyle = (typeof PROMO_STYLES)[number];

/** What the film is to be. The texts are as typed; it is exported in this order. */
export interface PromoRequest {
  productName: string;
  intro: string;
  sellingPoints: string[];
  audience: string;
  referenceUrl: string;
  ratio: PromoRatio;
  durationSec: PromoDuration;
  styles: PromoStyle[];
}
