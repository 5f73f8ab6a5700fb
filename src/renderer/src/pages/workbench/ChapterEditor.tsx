import { FileDown, NotebookPen, Save, Undo2, X } from "lucide-react";
import type { RefObject } from "react";
import { useShallow } from "zustand/shallow";
import type { Chapter, ChapterStatus, Project } from "../../../../shared/types/project.ts";
import { isAccelKey, SAVE_SHORTCUT } from "../../browser/platform.ts";
import { CHAPTER_STATUS_TEXT } from "../../stores/projects/projectLabels.ts";
import { STATUS_FLOW } from "../../stores/projects/projects.ts";
import { nameOf } from "../../stores/projects/volumes.ts";
import { countWords, timeAgo } from "../../text/format.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Select } from "../../widgets/Select.tsx";
import { Tabs } from "../../widgets/Tabs.tsx";
import { labelOf, type Tone } from "../../widgets/tone.ts";
import styles from "./ChapterEditor.module.css";
import { useChapterEditor } from "./chapterEditor.ts";
import { ReviewBar } from "./ReviewBar.tsx";
import { SceneShotView } from "./SceneShotView.tsx";
import { useGenPanel } from "./useGenPanel.ts";

export type EditorView = "text" | "scenes";

const VIEWS = [
  { id: "text", label: "脚本正文" },
  { id: "scenes", label: "场镜结构" },
] as const;

const STATUS_OPTIONS = STATUS_FLOW.map((value) => ({ value, label: CHAPTER_STATUS_TEXT[value] }));

const STATUS_TONE: Partial<Record<ChapterStatus, Tone>> = { final: "success", reviewed: "warning" };

export interface ChapterEditorProps {
  project: Project;
  textField: RefObject<HTMLTextAreaElement | null>;
  view: EditorView;
  onView: (view: EditorView) => void;
  onStatus: (chapterId: string, status: ChapterStatus) => void;
  onExport: () => void;
}

export function ChapterEditor({
  project,
  textField,
  view,
  onView,
  onStatus,
  onExport,
}: ChapterEditorProps) {
  const chapter = useChapterEditor((state) => state.chapter);
  const { run } = useGenPanel();
  const isScript = project.kind !== "novel";
  if (!chapter) {
    return (
      <section className={styles.editor}>
        <EmptyState
          icon={<NotebookPen size={24} />}
          title="选择一个章节开始创作"
          desc={
            isScript
              ? "选择左侧的集，或从右侧生成面板「本集拆场」开始结构化创作。"
              : "选择左侧的章节，或从右侧生成面板开始一键生成。"
          }
        />
      </section>
    );
  }
  const name = nameOf(chapter);
  const showsScenes = isScript && view === "scenes";
  return (
    <section className={styles.editor} aria-label={name}>
      <header className={styles.bar}>
        <div className={styles.names}>
          <div className={styles.title}>
            <Badge tone={STATUS_TONE[chapter.status] ?? "primary"}>
              {labelOf(CHAPTER_STATUS_TEXT, chapter.status)}
            </Badge>
            <h2 title={name}>{name}</h2>
          </div>
          <TextFacts target={project.target.wordsPerChapter} />
        </div>
        <Select
          value={chapter.status}
          options={STATUS_OPTIONS}
          aria-label="切换章节状态"
          onChange={(status) => onStatus(chapter.id, status)}
        />
        <SaveButton />
        <IconButton icon={<FileDown />} label="导出 Markdown" onClick={onExport} />
      </header>
      <StoredTextNotice />
      {chapter.synopsis && <p className={styles.synopsis}>{chapter.synopsis}</p>}
      {isScript && (
        <Tabs
          className={styles.views}
          tabs={VIEWS}
          value={view}
          onChange={onView}
          label="本集视图"
        />
      )}
      {showsScenes ? (
        <SceneShotView chapter={chapter} />
      ) : (
        // A field of its own for each chapter: undoing never brings another chapter's text.
        <ChapterTextField key={chapter.id} ref={textField} chapter={chapter} isScript={isScript} />
      )}
      {chapter.review && (
        <ReviewBar
          review={chapter.review}
          onReviewAgain={() => run("chapter-review", chapter.id)}
        />
      )}
    </section>
  );
}

function ChapterTextField({
  ref,
  chapter,
  isScript,
}: {
  ref: RefObject<HTMLTextAreaElement | null>;
  chapter: Chapter;
  isScript: boolean;
}) {
  const draft = useChapterEditor((state) => state.draft);
  const { type, save } = useChapterEditor.getState();
  const subject = isScript ? "本集脚本正文" : "本章正文";
  return (
    <textarea
      ref={ref}
      className={isScript ? styles.script : styles.prose}
      value={draft}
      aria-label={`${nameOf(chapter)} · ${subject}`}
      placeholder={`${subject}…（可直接手动编辑，${SAVE_SHORTCUT} 保存）`}
      spellCheck={false}
      onChange={(event) => type(event.target.value)}
      onKeyDown={(event) => {
        if (!isAccelKey(event) || event.key.toLowerCase() !== "s") return;
        event.preventDefault();
        void save();
      }}
    />
  );
}

function TextFacts({ target }: { target: number | undefined }) {
  const words = useChapterEditor((state) => countWords(state.draft));
  const dirty = useChapterEditor((state) => state.dirty);
  const lastSaved = useChapterEditor((state) => state.lastSaved);
  return (
    <p className={styles.facts}>
      {words.toLocaleString()} 字{Boolean(target) && ` / 目标 ${target?.toLocaleString()}`}
      {dirty ? <b> · 未保存</b> : lastSaved && ` · 已保存 ${timeAgo(lastSaved)}`}
    </p>
  );
}

function SaveButton() {
  const { dirty, saving } = useChapterEditor(
    useShallow(({ dirty, saving }) => ({ dirty, saving })),
  );
  return (
    <Button
      variant="primary"
      icon={<Save />}
      busy={saving}
      busyText="保存中"
      disabled={!dirty}
      title={`保存 ${SAVE_SHORTCUT}`}
      onClick={() => useChapterEditor.getState().save()}
    >
      保存
    </Button>
  );
}

const RIFT_TEXT = {
  changed: "这一章存入了新的正文，你写的还没有保存；保存时再选留下哪一份。",
  gone: "这一章已被移出作品，你写的还在这里；保存会把它放回本卷末尾。",
};

function StoredTextNotice() {
  const rift = useChapterEditor((state) => state.rift);
  const hasReplaced = useChapterEditor((state) => state.replaced !== null);
  const { takeBack, dismissReplaced } = useChapterEditor.getState();
  if (!rift && !hasReplaced) return null;
  return (
    <div className={styles.notice} role="status">
      <p>{rift ? RIFT_TEXT[rift] : "这一章换过正文，换下的那一份还留着。"}</p>
      {!rift && (
        <>
          <Button size="sm" icon={<Undo2 />} onClick={takeBack}>
            换回来
          </Button>
          <IconButton size="sm" icon={<X />} label="不用换回" onClick={dismissReplaced} />
        </>
      )}
    </div>
  );
}
