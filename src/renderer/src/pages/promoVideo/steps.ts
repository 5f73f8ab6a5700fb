import type { WizardStep } from "../../widgets/StepBar.tsx";

export const PROMO_STEPS: readonly WizardStep[] = [
  { id: 1, label: "需求", desc: "产品 / 画幅 / 时长 / 风格" },
  { id: 2, label: "方案", desc: "4 个方向 → 分镜脚本" },
  { id: 3, label: "出片", desc: "提示词包 / 导出 / 下一步" },
];
