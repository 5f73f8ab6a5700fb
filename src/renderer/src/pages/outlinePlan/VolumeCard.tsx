import { ListTree, Plus } from "lucide-react";
import type { Chapter, Volume } from "../../../../shared/types/project.ts";
import { CHAPTER_STATUS_BADGE, CHAPTER_STATUS_TEXT } from "../../stores/projects/projectLabels.ts";
import { nameOf } from "../../stores/projects/volumes.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { labelOf, toneOf } from "../../widgets/tone.ts";
import { useLongList } from "../../widgets/useLongList.ts";
import { addChapter } from "./planActions.ts";
import { useIsPlanning } from "./planRun.ts";
import { SynopsisCell } from "./SynopsisCell.tsx";
import styles from "./VolumeCard.module.css";

interface VolumeCardProps {
  projectId: string;
  volume: Volume;
  /** In their order. */
  chapters: readonly Chapter[];
  /** Why there is nothing to plan. */
  missing: string | null;
  onPlan: () => void;
}

export function VolumeCard({ projectId, volume, chapters, missing, onPlan }: VolumeCardProps) {
  const busy = useIsPlanning();
  const shown = useLongList(chapters, 12);
  return (
    <Card className={styles.volume}>
      <header>
        <span className={styles.order}>{String(volume.order).padStart(2, "0")}</span>
        <h2 title={volume.title}>{nameOf(volume)}</h2>
        <span className={styles.count}>{chapters.length} 章</span>
        <div className={styles.actions}>
          <Button size="sm" icon={<ListTree />} disabled={busy} missing={missing} onClick={onPlan}>
            生成逐章提纲
          </Button>
          <Button
            size="sm"
            icon={<Plus />}
            disabled={busy}
            onClick={() => addChapter(projectId, volume.id)}
          >
            新增章节
          </Button>
        </div>
        {volume.premise && (
          <p className={styles.premise} title={volume.premise}>
            {volume.premise}
          </p>
        )}
      </header>
      {chapters.length === 0 ? (
        <p className={styles.none}>本卷还没有章节——「生成逐章提纲」会一次补齐，也可以手动新增。</p>
      ) : (
        <table>
          <thead>
            <tr>
              <th className={styles.number}>序号</th>
              <th className={styles.chapter}>标题 / 逐拍</th>
              <th className={styles.status}>状态</th>
              <th>梗概（点击编辑）</th>
            </tr>
          </thead>
          <tbody>
            {shown.map((chapter) => (
              <ChapterRow key={chapter.id} projectId={projectId} chapter={chapter} />
            ))}
          </tbody>
        </table>
      )}
    </Card>
  );
}

function ChapterRow({ projectId, chapter }: { projectId: string; chapter: Chapter }) {
  const { order, title, beats, status } = chapter;
  return (
    <tr>
      <td className={styles.number}>{order}</td>
      <td>
        <p className={styles.title} title={title}>
          {nameOf(chapter)}
        </p>
        {beats.length > 0 && (
          <ul className={styles.beats}>
            {beats.map((beat, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two beats may read alike
              <li key={place}>{beat}</li>
            ))}
          </ul>
        )}
      </td>
      <td>
        <Badge tone={toneOf(CHAPTER_STATUS_BADGE, status)}>
          {labelOf(CHAPTER_STATUS_TEXT, status)}
        </Badge>
      </td>
      <td>
        <SynopsisCell projectId={projectId} chapter={chapter} />
      </td>
    </tr>
  );
}
