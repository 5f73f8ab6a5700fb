import { ArrowRight } from "lucide-react";
import { useEffect } from "react";
import type { Shot } from "../../../../../shared/types/project.ts";
import type { ChapterPlace } from "../../../stores/projects/editChapter.ts";
import { CAMERA_MOVE_TEXT, SHOT_SIZE_TEXT } from "../../../stores/projects/projectLabels.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { labelOf } from "../../../widgets/tone.ts";
import { WayBackLine } from "../../../widgets/WayBackLine.tsx";
import styles from "./ShotTable.module.css";
import { cellOf, cellsOf, type ShotEdit, type ShotField } from "./shotEdit.ts";
import {
  dropBeside,
  editField,
  keptEdits,
  saveShotEdits,
  takeBeside,
  useShotEdits,
} from "./useShotEdits.ts";

const FIELD_TEXT: Record<ShotField, string> = {
  dialogue: "台词",
  visualPrompt: "提示词",
  durationSec: "时长",
};

interface ShotTableProps {
  place: ChapterPlace;
  shots: readonly Shot[];
  selectedId: string | undefined;
  onMakeVideo: (shotId: string) => void;
}

/** The shots of a chapter; words, prompt and seconds are written where they stand. */
export function ShotTable({ place, shots, selectedId, onMakeVideo }: ShotTableProps) {
  const { edits, beside, hasFailed } = useShotEdits(place);
  const { projectId, chapterId } = place;
  const save = () => void saveShotEdits({ projectId, chapterId });
  const shotIds = shots.map(({ id }) => id).join();

  // What an earlier run left unsaved isn't shown over what was stored since. And a cell that vanishes while
  // it is typed in isn't left by anybody.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another list takes the cells away
  useEffect(() => {
    void saveShotEdits({ projectId, chapterId });
    return () => void saveShotEdits({ projectId, chapterId });
  }, [projectId, chapterId, shotIds]);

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
      {shots.flatMap((shot) =>
        cellsOf({ [shot.id]: beside[shot.id] ?? {} }).map(({ field, text }) => (
          <WayBackLine
            key={cellOf(shot.id, field)}
            action="换上"
            onTakeBack={() => takeBeside(place, shot.id, field, String(shot[field]))}
            onDismiss={() => dropBeside(place, shot.id, field)}
          >
            镜头 {shot.order} 的{FIELD_TEXT[field]}还有另一份：{text}
          </WayBackLine>
        )),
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
                onType={(field, text) =>
                  editField(place, shot.id, field, text, String(shot[field]))
                }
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
  const cell = (field: ShotField) => ({
    "aria-label": `镜头 ${order} 的${FIELD_TEXT[field]}`,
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
          {...cell("dialogue")}
          rows={2}
          className={styles.cell}
          placeholder="台词 / 旁白"
        />
      </td>
      <td>
        <TextArea
          keeps={keptEdits}
          {...cell("visualPrompt")}
          code
          rows={2}
          className={styles.cell}
          placeholder="英文生图 / 生视频提示词"
        />
      </td>
      <td>
        <TextField
          {...cell("durationSec")}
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
