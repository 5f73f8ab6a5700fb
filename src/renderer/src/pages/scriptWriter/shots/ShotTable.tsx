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
import { useFocusBeside } from "../../../widgets/useFocusReturn.ts";
import { useLongList } from "../../../widgets/useLongList.ts";
import { WayBackLine } from "../../../widgets/WayBackLine.tsx";
import styles from "./ShotTable.module.css";
import { cellOf, cellsOf, type ShotField } from "./shotEdit.ts";
import {
  dropBeside,
  editField,
  saveShotEdits,
  takeBeside,
  typedEdits,
  useBeside,
  useHasFailed,
  useShotEdit,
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
  const beside = useBeside(place);
  const hasFailed = useHasFailed(place);
  const drawn = useLongList(shots);
  const { projectId, chapterId } = place;
  const save = () => void saveShotEdits({ projectId, chapterId });
  const shotIds = shots.map(({ id }) => id).join();
  useFocusBeside();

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
              <th>景别</th>
              <th>运镜</th>
              <th>画面</th>
              <th>台词</th>
              <th>提示词</th>
              <th>时长</th>
              <th>操作</th>
            </tr>
          </thead>
          <tbody>
            {drawn.map((shot) => (
              <ShotRow
                key={shot.id}
                place={place}
                shot={shot}
                isSelected={shot.id === selectedId}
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
  place,
  shot,
  isSelected,
  onLeave,
  onMakeVideo,
}: {
  place: ChapterPlace;
  shot: Shot;
  isSelected: boolean;
  onLeave: () => void;
  onMakeVideo: () => void;
}) {
  const { id, order, shotSize, cameraMovement, actionSummary } = shot;
  const edit = useShotEdit(place, id);
  const cell = (field: ShotField) => ({
    "aria-label": `镜头 ${order} 的${FIELD_TEXT[field]}`,
    value: edit?.[field] ?? String(shot[field]),
    onChange: (text: string) => editField(place, id, field, text, String(shot[field])),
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
          savedBy={typedEdits}
          {...cell("dialogue")}
          rows={2}
          className={styles.cell}
          placeholder="台词 / 旁白"
        />
      </td>
      <td>
        <TextArea
          savedBy={typedEdits}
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
