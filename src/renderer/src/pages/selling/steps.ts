import type { WizardStep } from "../../widgets/StepBar.tsx";

export const SELLING_STEPS: readonly WizardStep[] = [
  { id: 1, label: "商品", desc: "信息 / 卖点 / 商品图" },
  { id: 2, label: "脚本", desc: "钩子 / 卖点 / 口播 / CTA" },
  { id: 3, label: "出片", desc: "分镜表 / 并发生成 / 导出" },
];
