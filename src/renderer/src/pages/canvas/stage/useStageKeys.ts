import { useEffect } from "react";
import { isEditable } from "../../../browser/isEditable.ts";
import { isAccelKey } from "../../../browser/platform.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useDismiss } from "../../../widgets/useDismiss.ts";
import { giveUpGesture } from "./gestures.ts";
import { deleteEdge } from "./nodeActions.ts";
import { changeOverlay, useStage } from "./useStage.ts";
import { fitView } from "./viewActions.ts";

/** Space presses what the keyboard has led to. A card it only selects. */
function isPressable(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && target.matches("button, a, audio, video, summary");
}

function onKeyDown(event: KeyboardEvent): void {
  if (isEditable(event.target)) return;
  if (event.code === "Space" && !isPressable(event.target)) {
    event.preventDefault();
    if (!event.repeat) useStage.setState({ isSpaceDown: true });
  } else if (event.key === "0" && isAccelKey(event)) {
    event.preventDefault();
    fitView();
  } else if (event.key === "Delete" || event.key === "Backspace") {
    const { selectedEdgeId } = useCanvas.getState();
    if (!selectedEdgeId) return;
    event.preventDefault();
    deleteEdge(selectedEdgeId);
  }
}

function onKeyUp({ code }: KeyboardEvent): void {
  if (code === "Space") useStage.setState({ isSpaceDown: false });
}

/** A key that is let go over another window isn't heard. */
function onBlur(): void {
  useStage.setState({ isSpaceDown: false });
}

/** Menus and dialogs over the stage take Escape first. */
function onEscape(): void {
  if (isEditable(document.activeElement)) return;
  if (useStage.getState().link) giveUpGesture();
  changeOverlay({ type: "escape" });
  useCanvas.getState().select(null);
}

/** The canvas's keys, while its tab is shown. */
export function useStageKeys(isActive: boolean): void {
  useDismiss(isActive, onEscape);

  useEffect(() => {
    if (!isActive) return;
    window.addEventListener("keydown", onKeyDown);
    window.addEventListener("keyup", onKeyUp);
    window.addEventListener("blur", onBlur);
    return () => {
      window.removeEventListener("keydown", onKeyDown);
      window.removeEventListener("keyup", onKeyUp);
      window.removeEventListener("blur", onBlur);
    };
  }, [isActive]);
}
