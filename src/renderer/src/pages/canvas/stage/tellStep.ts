import type { CanvasStep } from "../../../canvas/takeBack.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { tellWithWayBack, useUi } from "../../../stores/ui/ui.ts";

/** Says what was done, with the way back. */
export function tellStep(text: string, step: CanvasStep): void {
  const { projectId, takeBack } = useCanvas.getState();
  tellWithWayBack(text, () => {
    const isBack = takeBack(projectId ?? "", step);
    if (!isBack) useUi.getState().toast("没有撤销：那个作品的画布已经关闭", "error");
  });
}
