import { EditorView } from "@codemirror/view";
import type { Ref } from "react";
import type { Chapter } from "../../../../shared/types/project.ts";
import { isAccelKey, SAVE_SHORTCUT } from "../../browser/platform.ts";
import { TextEditor, type TextEditorHandle } from "../../editor/TextEditor.tsx";
import { nameOf } from "../../stores/projects/volumes.ts";
import { typedChapters } from "../../stores/typed/typedRecords.ts";
import { useChapterEditor } from "./chapterEditor.ts";

const saveKey = EditorView.domEventHandlers({
  keydown(event) {
    if (!isAccelKey(event) || event.key.toLowerCase() !== "s") return false;
    void useChapterEditor.getState().save();
    return true;
  },
});

export function ChapterTextField({
  ref,
  chapter,
  isScript,
  wayToText,
}: {
  ref: Ref<TextEditorHandle>;
  chapter: Chapter;
  isScript: boolean;
  wayToText: string;
}) {
  const projectId = useChapterEditor((state) => state.projectId);
  const draft = useChapterEditor((state) => state.draft);
  const takesKeys = useChapterEditor((state) => state.takesKeys);
  const textId = `${projectId}/${chapter.id}`;
  const subject = isScript ? "本集脚本正文" : "本章正文";
  return (
    <TextEditor
      key={textId}
      ref={ref}
      textId={textId}
      savedBy={typedChapters}
      value={draft}
      label={`${nameOf(chapter)} · ${subject}`}
      placeholder={`${subject}…（可直接手动编辑，${SAVE_SHORTCUT} 保存）\n${wayToText}`.trim()}
      look={isScript ? "script" : "prose"}
      readOnly={!takesKeys}
      extensions={saveKey}
      onChange={useChapterEditor.getState().type}
    />
  );
}
