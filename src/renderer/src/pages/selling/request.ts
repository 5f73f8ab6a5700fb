export const SELLING_PLATFORMS = [
  {
    id: "douyin",
    label: "抖音",
    ratio: "9:16",
    tips: "前 3 秒强钩子，口播快、信息密，字幕留底部安全区。",
  },
  {
    id: "kuaishou",
    label: "快手",
    ratio: "9:16",
    tips: "更吃真实感与老铁语气，少用精致广告腔。",
  },
  {
    id: "xiaohongshu",
    label: "小红书",
    ratio: "9:16",
    tips: "封面与标题党权重高，正文口语化、重体验。",
  },
  {
    id: "shipinhao",
    label: "视频号",
    ratio: "9:16",
    tips: "熟人推荐链路，语气可信、节奏略缓。",
  },
  {
    id: "tiktok",
    label: "TikTok Shop",
    ratio: "9:16",
    tips: "英文钩子/字幕，突出价格与时效，避免夸大功效。",
  },
] as const;

export const SELLING_STYLES = [
  { id: "ugc", label: "UGC 口播", desc: "像朋友安利：手持近景、生活场景、自然光。" },
  { id: "drama", label: "剧情带货", desc: "一个冲突小故事，产品作为解决方案出现。" },
  { id: "street", label: "街头采访", desc: "真实路人反应 + 主持人追问，可信度高。" },
  { id: "unboxing", label: "开箱测评", desc: "拆箱、上手、对比，突出细节与质感。" },
] as const;

export type SellingPlatform = (typeof SELLING_PLATFORMS)[number];
export type SellingStyle = (typeof SELLING_STYLES)[number];

export const SELLING_PLATFORM_MAX_IMAGES = 3;

/** What the video is to sell, and how. The texts are as typed; it is exported in this order. */
export interface SellingRequest {
  productName: string;
  price: string;
  sellingPoints: string[];
  audience: string;
  platform: SellingPlatform["id"];
  style: SellingStyle["id"];
  /** The pictures themselves never leave the page. */
  imageCount: number;
}

export function sellingPlatformMeta(id: string): SellingPlatform {
  return SELLING_PLATFORMS.find((platform) => platform.id === id) ?? SELLING_PLATFORMS[0];
}

export function sellingStyleMeta(id: string): SellingStyle {
  return SELLING_STYLES.find((style) => style.id === id) ?? SELLING_STYLES[0];
}
