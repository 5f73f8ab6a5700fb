import { Clapperboard, type LucideIcon, ShoppingBag } from "lucide-react";
import type { ProductOutputKind } from "../../product/outputs.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import type { Tone } from "../../widgets/tone.ts";
import { finishProfile } from "./profileForm.ts";

interface ProductModule {
  id: ProductOutputKind;
  title: string;
  icon: LucideIcon;
  tone: Tone;
  desc: string;
  caps: readonly string[];
  actionLabel: string;
  open: () => void;
}

export const MODULES: readonly ProductModule[] = [
  {
    id: "promo",
    title: "产品宣传片制作",
    icon: Clapperboard,
    tone: "primary",
    desc: "一句话告诉 AI 宣传什么：4 个风格方向 → 分镜脚本 → 逐镜提示词包 → 交给 Remotion 出片。",
    caps: [
      "需求：画幅 / 时长 / 目标受众 / 风格方向",
      "方案：4 个方向，含开场钩子与样帧提示词",
      "分镜：时间 / 画面 / 文案 / 转场 / 音效",
      "出片：豆包免费通道逐镜生成 + JSON/Markdown 导出",
    ],
    actionLabel: "进入宣传片制作",
    open: go.promoVideo,
  },
  {
    id: "selling",
    title: PAGE_LABEL.selling,
    icon: ShoppingBag,
    tone: "accent",
    desc: "一张商品图 → 提炼卖点与 3 秒钩子 → 种草口播 / 字幕 / CTA → 分镜表与合规自检。",
    caps: [
      "商品：名称 / 价格 / 卖点 / 本机商品图（≤3 张）",
      "脚本：UGC 口播 / 剧情带货 / 街头采访 / 开箱测评",
      "分镜：镜号 / 时长 / 画面 / 口播 / 字幕 / 商品锁定",
      "合规：广告违禁词高亮 + 平台发布清单",
    ],
    actionLabel: `进入${PAGE_LABEL.selling}`,
    open: go.selling,
  },
];

export const OUTPUT_ICONS = Object.fromEntries(MODULES.map(({ id, icon }) => [id, icon])) as Record<
  ProductOutputKind,
  LucideIcon
>;

/** A wizard starts from the stored profile: without it the page stays. */
export function enterModule(id: ProductOutputKind): void {
  if (finishProfile()) MODULES.find((module) => module.id === id)?.open();
}
