import { Check } from "lucide-react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { Chapter, Project, Shot } from "../../../../../shared/types/project.ts";
import { SHOT_SIZE_TEXT } from "../../../stores/projects/projectLabels.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { FieldWayBack } from "../../../studio/FieldWayBack.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Row } from "../../../widgets/Row.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { labelOf } from "../../../widgets/tone.ts";
import { useFocusBeside } from "../../../widgets/useFocusReturn.ts";
import { VideoGenPanel } from "../video/VideoGenPanel.tsx";
import { dropPrompt, putIntoShot, type ShotPrompt, useReplacedPrompt } from "./putIntoShot.ts";
import styles from "./VideoTab.module.css";

interface VideoTabProps {
  project: Project;
  chapter: Chapter;
  selected: Shot | undefined;
  onSelect: (shotId: string) => void;
  onEdit: () => void;
}

/** The chapter's shots at the left, and what makes a video of the chosen one. */
export function VideoTab({ project, chapter, selected, onSelect, onEdit }: VideoTabProps) {
  const { shots } = chapter;
  const toast = useToast();
  useFocusBeside();
  const place = { projectId: project.id, chapterId: chapter.id };
  const replaced = useReplacedPrompt(place, selected);

  async function write(shot: Shot, fields: ShotPrompt, comesBack = false) {
    try {
      await putIntoShot(place, shot.id, fields, comesBack);
      return true;
    } catch (error) {
      toast(messageOf(error, "镜头写回失败"), "error");
      return false;
    }
  }

  return (
    <div className={styles.columns}>
      <TitledCard
        className={styles.list}
        title={`镜头（${shots.length}）`}
        action={
          <Button size="sm" variant="quiet" onClick={onEdit}>
            编辑分镜
          </Button>
        }
      >
        {shots.length === 0 && (
          <p className={styles.none}>
            还没有镜头。先到「分镜表」生成，或直接在不关联镜头的情况下写提示词生成视频。
          </p>
        )}
        <div className={styles.shots}>
          {shots.map((shot) => (
            <Row
              key={shot.id}
              icon={<span className={styles.order}>#{shot.order}</span>}
              title={shot.dialogue || shot.actionSummary || "（无台词）"}
              detail={`${labelOf(SHOT_SIZE_TEXT, shot.shotSize)} · ${shot.durationSec}s`}
              trailing={shot === selected && <Check aria-hidden />}
              current={shot === selected}
              onPress={() => onSelect(shot.id)}
            />
          ))}
        </div>
      </TitledCard>
      <VideoGenPanel
        project={project}
        shot={selected}
        onApplied={selected && ((fields) => write(selected, fields))}
        wayBack={
          selected && (
            <FieldWayBack
              from="镜头原来的提示词"
              replaced={replaced?.visualPrompt}
              onTakeBack={() => replaced && write(selected, replaced, true)}
              onDismiss={() => replaced && dropPrompt(place, selected.id, replaced)}
            />
          )
        }
      />
    </div>
  );
}
