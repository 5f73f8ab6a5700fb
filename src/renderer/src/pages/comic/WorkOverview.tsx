import type { Project } from "../../../../shared/types/project.ts";
import { Card } from "../../widgets/Card.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import type { ComicCounts, ComicStep } from "./comicSteps.ts";
import styles from "./WorkOverview.module.css";

export function WorkOverview({
  project: { kind, title, premise },
  counts,
  videoDone,
  steps,
}: {
  project: Project;
  counts: ComicCounts;
  videoDone: number;
  steps: readonly ComicStep[];
}) {
  const figures = [
    { count: counts.chapters, unit: "集" },
    { count: counts.characters, unit: "角色" },
    { count: counts.scenes, unit: "场" },
    { count: counts.shots, unit: "镜" },
    { count: videoDone, unit: "成片" },
  ];
  const done = steps.filter(({ state }) => state === "done").length;
  const progress = `流水线进度 ${done}/${steps.length}`;
  return (
    <Card className={styles.card}>
      <div className={styles.names}>
        <div className={styles.line}>
          <KindBadge kind={kind} />
          <h2 title={title}>{title}</h2>
        </div>
        <p title={premise}>{premise || "（暂无一句话故事）"}</p>
      </div>
      <ul className={styles.figures}>
        {figures.map(({ count, unit }) => (
          <li key={unit}>
            <b>{count}</b> {unit}
          </li>
        ))}
      </ul>
      <div className={styles.progress}>
        <span>{progress}</span>
        <ProgressBar value={(done / steps.length) * 100} label={progress} />
      </div>
    </Card>
  );
}
