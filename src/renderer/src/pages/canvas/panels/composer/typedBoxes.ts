import { byWork } from "../../../../stores/projects/byWork.ts";
import { saveTyped } from "../../../../stores/typed/saveTyped.ts";
import { EMPTY_BOX, ownText, type PromptBox } from "./promptBox.ts";

/** The composer's box for each work's canvas. */
export const useBoxes = byWork<PromptBox>();

export const typedBoxes = saveTyped(
  "canvasPrompts",
  useBoxes,
  (boxes) =>
    Object.fromEntries(Object.entries(boxes).filter(([, box]) => ownText(box) || box.replaced)),
  EMPTY_BOX,
);
