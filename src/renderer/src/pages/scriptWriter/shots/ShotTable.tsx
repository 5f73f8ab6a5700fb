import { ArrowRight } from "lucide-react";
import { useEffect } from "react";
import type { Shot } from "../../../../../shared/types/project.ts";
import type { ChapterPlace } from "../../../stores/projects/keptLists.ts";
import { CAMERA_MOVE_TEXT, SHOT_SIZE_TEXT } from "../../../stores/projects/projectLabels.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { labelOf } from "../../../widgets/tone.ts";
import styles from "./ShotTable.module.css";
import type { ShotEdit, ShotField } from "./shotEdit.ts";
import { editField, keptEdits, saveShotEdits, useShotEdits } from "./useShotEdits.ts";

interface ShotTableProps {
  place: ChapterPlace;
  shots: readonly Shot[];
  selectedId: string | undefined;
  onMakeVideo: (shotId: string) => void;
}

/** The shots of a chapter; words, prompt and seconds are written where they stand. */
export function ShotTable({ place, shots, selectedId, onMakeVideo }: ShotTableProps) {
  const { edits, hasFailed } = useShotEdits(place);
  const { projectId, chapterId } = place;
  const save = () => void saveShotEdits({ projectId, chapterId });
  const shotIds = shots.map(({ id }) => id).join();

  // A cell that vanishes while it is typed in isn't left by anybody.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list takes the cells away
  useEffect(
    () => () => void saveShotEdits({ projectId, chapterId }),
    [projectId, chapterId, shotIds],
  );

  return (
    <>
      {hasFailed && (
        <Notice
          tone="warning"
          action={
            <Button size="sm" onClick={save}>
              重试
            </Button>
          }
        >
          有改动还没写回镜头，先留在表格里。
        </Notice>
      )}
      <Card className={styles.scroll}>
        <table className={styles.shots} aria-label="分镜表">
          <thead>
            <tr>
              <th className={styles.order}>#</th>
              <th className={styles.size}>景别</th>
              <th className={styles.move}>运镜</th>
              <th className={styles.action}>画面</th>
              <th>台词</th>
              <th>提示词</th>
              <th className={styles.seconds}>时长</th>
              <th className={styles.ways}>操作</th>
            </tr>
          </thead>
          <tbody>
            {shots.map((shot) => (
              <ShotRow
                key={shot.id}
                shot={shot}
                edit={edits[shot.id]}
                isSelected={shot.id === selectedId}
                onType={(field, text) => editField(place, shot.id, field, text)}
                onLeave={save}
                onMakeVideo={() => onMakeVideo(shot.id)}
              />
            ))}
          </tbody>
        </table>
      </Card>
    </>
  );
}

function ShotRow({
  shot,
  edit,
  isSelected,
  onType,
  onLeave,
  onMakeVideo,
}: {
  shot: Shot;
  edit: ShotEdit | undefined;
  isSelected: boolean;
  onType: (field: ShotField, text: string) => void;
  onLeave: () => void;
  onMakeVideo: () => void;
}) {
  const { order, shotSize, cameraMovement, actionSummary } = shot;
  const cell = (field: ShotField, name: string) => ({
    "aria-label": `镜头 ${order} 的${name}`,
    value: edit?.[field] ?? String(shot[field]),
    onChange: (text: string) => onType(field, text),
    onBlur: onLeave,
  });
  return (
    <tr aria-current={isSelected || undefined}>
      <td className={styles.order}>{order}</td>
      <td>
        <Badge>{labelOf(SHOT_SIZE_TEXT, shotSize)}</Badge>
      </td>
      <td className={styles.move}>{labelOf(CAMERA_MOVE_TEXT, cameraMovement)}</td>
      <td>
        <p className={styles.summary} title={actionSummary}>
          {actionSummary || "—"}
        </p>
      </td>
      <td>
        <TextArea
          keeps={keptEdits}
          {...cell("dialogue", "台词")}
          rows={2}
          className={styles.cell}
          placeholder="台词 / 旁白"
        />
      </td>
      <td>
        <TextArea
          keeps={keptEdits}
          {...cell("visualPrompt", "提示词")}
          code
          rows={2}
          className={styles.cell}
          placeholder="英文生图 / 生视频提示词"
        />
      </td>
      <td>
        <TextField
          {...cell("durationSec", "时长")}
          type="number"
          min={1}
          max={30}
          className={styles.cell}
        />
      </td>
      <td>
        <Button size="sm" endIcon={<ArrowRight />} onClick={onMakeVideo}>
          生成视频
        </Button>
      </td>
    </tr>
  );
}
