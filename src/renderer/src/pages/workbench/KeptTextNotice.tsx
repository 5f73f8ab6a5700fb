import { KeptTextLine } from "../../editor/KeptTextLine.tsx";
import styles from "./ChapterNotice.module.css";
import { useChapterEditor } from "./chapterEditor.ts";

/** Offers the text that can take the place of the open chapter's. */
export function KeptTextNotice() {
  const kept = useChapterEditor((state) => state.chapter?.keptTexts?.[0]);
  const { takeBack, dismissKept } = useChapterEditor.getState();
  if (!kept) return null;
  return (
    <KeptTextLine
      className={styles.notice}
      kept={kept}
      onTakeBack={takeBack}
      onDismiss={dismissKept}
    />
  );
}
