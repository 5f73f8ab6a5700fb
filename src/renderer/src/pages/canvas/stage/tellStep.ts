import type { CanvasStep } from "../../../canvas/takeBack.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useUi } from "../../../stores/ui/ui.ts";

const LASTS_MS = 10_000;

/** Says what was done, with the way back. */
export function tellStep(text: string, step: CanvasStep): void {
  const { toast } = useUi.getState();
  const { projectId, takeBack } = useCanvas.getState();
  const press = () => {
    const isBack = takeBack(projectId ?? "", step);
    if (!isBack) toast("没有撤销：那个作品的画布已经关闭", "error");
  };
  toast(text, "success", { action: { label: "撤销", press }, lasts: LASTS_MS });
}
