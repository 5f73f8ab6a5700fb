import { memo, useDeferredValue, useLayoutEffect, useRef, useState } from "react";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { TextEditor, type TextEditorHandle } from "../../editor/TextEditor.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { WrittenMarkdown } from "../../widgets/Markdown.tsx";
import styles from "./DocEditor.module.css";
import { textOf, titleOf } from "./docKinds.ts";
import { docsSaver } from "./docsSaver.ts";
import { type DocMode, type PaneSide, useDocs } from "./useDocs.ts";

/** A narrower pane shows the sheet alone. */
const PREVIEW_FROM = 721;

export function DocEditor({
  side,
  doc,
  mode,
}: {
  side: PaneSide;
  doc: WorkspaceDoc;
  mode: DocMode;
}) {
  const box = useRef<HTMLDivElement>(null);
  const editor = useRef<TextEditorHandle>(null);
  const [isWide, setIsWide] = useState(false);
  const isRich = mode === "rich";
  const text = textOf(doc);

  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const measure = () => setIsWide(element.clientWidth >= PREVIEW_FROM);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  useLayoutEffect(() => {
    // What had the focus has gone as this opened: the dialog that made it, a tab that was closed.
    if (document.activeElement !== document.body) return;
    editor.current?.focus(doc.id === useDocs.getState().newDocId);
  }, [doc.id]);

  return (
    <div ref={box} className={styles.editor} data-mode={mode}>
      <div className={styles.sheet}>
        <TextEditor
          ref={editor}
          textId={`${useDocs.getState().project?.id}/${doc.id}/${side}`}
          shared
          savedBy={docsSaver}
          value={text}
          label={`${titleOf(doc)} ${isRich ? "富文本编辑区" : "Markdown 源码"}`}
          placeholder={
            isRich
              ? "从这里开始写。支持 Markdown：# 标题、> 引用、- 列表、**粗体**…"
              : "# Markdown 源码…"
          }
          look={isRich ? "document" : "source"}
          onChange={(next) => useDocs.getState().updateContent(doc.id, next)}
        />
      </div>
      {isRich && isWide && <Preview text={text} />}
    </div>
  );
}

/** Follows the writing when there is time for it. */
const Preview = memo(function Preview({ text }: { text: string }) {
  const shown = useDeferredValue(text, null);
  return (
    <section className={styles.preview} aria-label="Markdown 预览">
      <header>
        Markdown 预览
        <Badge tone="gold" soft>
          实时
        </Badge>
      </header>
      <div className={styles.rendered}>
        {shown === null ? null : /\S/.test(shown) ? (
          <WrittenMarkdown text={shown} />
        ) : (
          <p className={styles.blank}>空白文档。左侧输入的内容会在这里以 Markdown 排版呈现。</p>
        )}
      </div>
    </section>
  );
});
