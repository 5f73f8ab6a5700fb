import { BookOpen, Camera, type LucideIcon, WandSparkles } from "lucide-react";
import type { StylePreset } from "../../../../shared/types/catalog.ts";
import type { Tone } from "../../widgets/tone.ts";

export type StyleKind = StylePreset["kind"];

interface KindMeta {
  label: string;
  hint: string;
  icon: LucideIcon;
  tone: Tone;
}

export const KIND_META: Record<StyleKind, KindMeta> = {
  "style-bible": {
    label: "风格圣经",
    hint: "全局风格基调 / 美术指导",
    icon: BookOpen,
    tone: "primary",
  },
  "prompt-style": {
    label: "提示词风格",
    hint: "在画布上接到提示词末尾",
    icon: WandSparkles,
    tone: "gold",
  },
  "camera-language": {
    label: "镜头语言",
    hint: "景别 / 运镜 / 光比约定",
    icon: Camera,
    tone: "neutral",
  },
};

export const STYLE_KINDS = Object.keys(KIND_META) as StyleKind[];

export const GENRES = [
  { value: "novel", label: "长篇小说" },
  { value: "short_drama", label: "短剧" },
  { value: "comic_drama", label: "漫剧" },
  { value: "comic_strip", label: "条漫" },
  { value: "illustration", label: "插画" },
  { value: "general", label: "通用" },
] as const;

export type Genre = (typeof GENRES)[number]["value"];

/** Synced presets carry several genres in one text, which shows as it is. */
export function genreLabel(genre: string): string {
  return GENRES.find(({ value }) => value === genre)?.label ?? (genre || "通用");
}
