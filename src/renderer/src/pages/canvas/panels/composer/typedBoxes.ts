import { keptByWork } from "../../../../stores/projects/keptByWork.ts";
import { keepTyped } from "../../../../stores/typed/keepTyped.ts";
import { EMPTY_BOX, type PromptBox, unkept } from "./promptBox.ts";

/** The composer's box for each work's canvas. */
export const useBoxes = keptByWork<PromptBox>();

export const keptBoxes = keepTyped(
  "canvasPrompts",
  useBoxes,
  (boxes) =>
    Object.fromEntries(Object.entries(boxes).filter(([, box]) => unkept(box) || box.replaced)),
  EMPTY_BOX,
);
