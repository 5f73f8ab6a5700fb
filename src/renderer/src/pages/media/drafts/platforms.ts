import { Heart, type LucideIcon, MessageSquareText, Newspaper, Video } from "lucide-react";
import type { PublishPlatform } from "../../../../../shared/types/publish.ts";

interface PlatformMeta {
  name: string;
  /** The form of what is published there. */
  short: string;
  desc: string;
  caps: readonly string[];
  icon: LucideIcon;
}

export const PLATFORM_META: Record<PublishPlatform, PlatformMeta> = {
  xiaohongshu: {
    name: "小红书",
    short: "笔记",
    desc: "种草与经验分享的主场，重标题、首图与真实语气。",
    caps: ["笔记标题 20 字内 + 话题标签", "配图最多 9 张，本地预览", "按笔记口吻适配文案"],
    icon: Heart,
  },
  toutiao: {
    name: "头条号",
    short: "长文",
    desc: "热点驱动的内容分发阵地，重信息密度与观点。",
    caps: ["热点长文 / 微头条文案", "标题与首段信息密度优化", "结尾提问引导评论"],
    icon: Newspaper,
  },
  wechatMp: {
    name: "公众号",
    short: "图文",
    desc: "深度长文与私域沉淀，重结构与可转发性。",
    caps: ["深度长文结构与分节", "摘要与转发引导", "私域读者向的结尾 CTA"],
    icon: MessageSquareText,
  },
  douyin: {
    name: "抖音视频",
    short: "口播",
    desc: "竖屏短视频口播稿，重 3 秒钩子与口语节奏。",
    caps: ["3 秒钩子 + 口语短句", "分点口播与字幕提示", "结尾引导关注 / 评论"],
    icon: Video,
  },
};

/** Everywhere in this order. */
export const PLATFORM_IDS = Object.keys(PLATFORM_META) as readonly PublishPlatform[];

/** A stored draft may name a platform that the table doesn't know. */
export function platformName(platform: string): string {
  return PLATFORM_IDS.find((id) => id === platform)
    ? PLATFORM_META[platform as PublishPlatform].name
    : platform;
}
