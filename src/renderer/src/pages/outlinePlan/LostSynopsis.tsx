import type { Project } from "../../../../shared/types/project.ts";
import { copyAndTell } from "../../stores/ui/copyAndTell.ts";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import styles from "./LostSynopsis.module.css";
import { dropSynopsis, useSynopsisEdit } from "./synopsisEdit.ts";

/** The synopsis being written, when its chapter has gone: no row shows it any more. */
export function LostSynopsis({ project }: { project: Project | undefined }) {
  const { edit } = useSynopsisEdit();
  const chapters = project?.volumes.flatMap((volume) => volume.chapters) ?? [];
  if (!edit?.text.trim() || chapters.some(({ id }) => id === edit.chapterId)) return null;
  return (
    <Notice
      tone="warning"
      className={styles.lost}
      title={`「${edit.chapterName}」已经不在了，写给它的梗概还留着：`}
      action={
        <div className={styles.actions}>
          <Button size="sm" onClick={() => copyAndTell(edit.text, "梗概已复制")}>
            复制
          </Button>
          <Button size="sm" variant="quiet" onClick={dropSynopsis}>
            不用了
          </Button>
        </div>
      }
    >
      {edit.text}
    </Notice>
  );
}
