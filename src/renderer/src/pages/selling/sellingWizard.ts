import { newShotTasks } from "../../product/shotTasks/shotTasks.ts";
import { newWizard } from "../../product/wizard/wizard.ts";
import type { StoredReply } from "../../studio/promptRun.ts";
import { useProductImages } from "./productImages.ts";
import type { SellingRequest } from "./request.ts";

type SellingForm = Omit<SellingRequest, "imageCount">;

const EMPTY_FORM: SellingForm = {
  productName: "",
  price: "",
  sellingPoints: [],
  audience: "",
  platform: "douyin",
  style: "ugc",
};

export const sellingWizard = newWizard({
  name: "selling",
  runs: ["selling.script", "selling.storyboard"],
  form: EMPTY_FORM,
  productFields: [
    ["productName", "商品名"],
    ["price", "价格"],
    ["sellingPoints", "卖点"],
    ["audience", "目标人群"],
  ],
  fromProfile: ({ name, sellingPoints, audience }) => ({
    productName: name,
    sellingPoints,
    audience,
  }),
  leaveProduct: () => useProductImages.setState({ images: [] }),
});

/** What the model and the exports are told: of the reply's product, or of the one in the form. */
export function sellingRequest(reply: StoredReply | null = null): SellingRequest {
  const { form } = sellingWizard.briefOf(reply);
  return { ...form, imageCount: useProductImages.getState().images.length };
}

export const sellingTasks = newShotTasks("selling-", {
  handedOver: "已复制提示词并打开豆包网页；商品图请在网页端手动上传，生成后回填链接",
  made: "视频已生成，可在任务列表打开",
  notCopied: "复制失败，请手动展开复制",
});
