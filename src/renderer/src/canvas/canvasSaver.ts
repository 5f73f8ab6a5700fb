import { fieldSaver } from "../stores/projects/fieldSaver.ts";
import { useUi } from "../stores/ui/ui.ts";

/** Saves the canvas of every project. Gestures pause it, so that no save takes one of their frames. */
export const canvasSaver = fieldSaver("canvas", (message) =>
  useUi.getState().toast(`画布没有保存：${message}`, "error"),
);
