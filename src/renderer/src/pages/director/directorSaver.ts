import { fieldSaver } from "../../stores/projects/fieldSaver.ts";
import { useUi } from "../../stores/ui/ui.ts";

/** Saves the scene of every project. */
export const directorSaver = fieldSaver("director", (message) =>
  useUi.getState().toast(`导演台保存失败：${message}`, "error"),
);
