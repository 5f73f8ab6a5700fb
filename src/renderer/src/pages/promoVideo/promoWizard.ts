import { create } from "zustand";
import { newShotTasks } from "../../product/shotTasks/shotTasks.ts";
import { newWizard } from "../../product/wizard/wizard.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import type { PromoRequest } from "./request.ts";

const EMPTY_REQUEST: PromoRequest = {
  productName: "",
  intro: "",
  sellingPoints: [],
  audience: "",
  referenceUrl: "",
  ratio: "16:9",
  durationSec: 30,
  styles: [],
};

export const promoWizard = newWizard({
  name: "promo",
  runs: ["promo.plans", "promo.storyboard"],
  form: EMPTY_REQUEST,
  productFields: [
    ["productName", "产品名"],
    ["intro", "一句话介绍"],
    ["sellingPoints", "卖点"],
    ["audience", "目标受众"],
    ["referenceUrl", "参考链接"],
  ],
  fromProfile: ({ name, updatedAt: _, ...fields }) => ({ productName: name, ...fields }),
});

/** The direction that the creator chose, and the reply that it stands in: each reply begins with its first. */
export const useChosenPlan = create<{ index: number; sessionId: string | null }>(() => ({
  index: 0,
  sessionId: null,
}));
saveTyped("promoPlan", useChosenPlan, (chosen) => chosen);

export const promoTasks = newShotTasks("promo-", {
  handedOver: "已复制提示词并打开豆包网页；生成后回到「镜头任务」回填链接",
  made: "视频已生成，可在镜头任务打开",
  notCopied: "复制失败，请展开提示词手动复制",
});
