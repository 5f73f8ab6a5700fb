import { fieldSaver } from "../../stores/projects/fieldSaver.ts";
import { useUi } from "../../stores/ui/ui.ts";

/** Saves the documents of every work, always as the whole list. */
export const docsSaver = fieldSaver("docs", (message) =>
  useUi.getState().toast(`文档保存失败：${message}`, "error"),
);
