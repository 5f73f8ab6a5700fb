import { Scissors } from "lucide-react";
import type { Chapter } from "../../../../shared/types/project.ts";
import { isUnfinished, withoutBreak } from "../../../../shared/work/brokenOff.ts";
import { usePipelines } from "../../stores/pipelines/pipelines.ts";
import { targetOf } from "../../stores/pipelines/runTexts.ts";
import { standingFailures } from "../../stores/pipelines/standingFailures.ts";
import { editChapter } from "../../stores/projects/editChapter.ts";
import { useOneChange } from "../../stores/ui/useOneChange.ts";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import styles from "./ChapterNotice.module.css";

/** Marks a text that broke off, until the creator writes on or takes it as it is. */
export function UnfinishedNotice({ projectId, chapter }: { projectId: string; chapter: Chapter }) {
  const change = useOneChange();
  if (!isUnfinished(chapter)) return null;
  async function takeAsWhole() {
    await editChapter({ projectId, chapterId: chapter.id }, (stored) => ({
      ...stored,
      ...withoutBreak(stored),
    }));
    const { running, dismiss } = usePipelines.getState();
    for (const run of standingFailures(running, projectId)) {
      if (run.kind === "chapter-draft" && targetOf(run) === chapter.id) dismiss(run.requestId);
    }
  }
  return (
    <Notice
      className={styles.notice}
      tone="warning"
      icon={<Scissors aria-hidden />}
      action={
        <Button size="sm" onClick={() => change(takeAsWhole)}>
          就写到这里
        </Button>
      }
    >
      模型写到一半就停了，这一章还没有写完。
    </Notice>
  );
}
