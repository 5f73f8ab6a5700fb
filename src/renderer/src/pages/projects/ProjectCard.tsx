import { ArrowRight, Trash2 } from "lucide-react";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import { go } from "../../shell/router.ts";
import { compactNum } from "../../text/format.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { appearAfter } from "../../widgets/appearAfter.ts";
import { Card } from "../../widgets/Card.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import { projectKindTone } from "../../widgets/kindTone.ts";
import styles from "./ProjectCard.module.css";

export function ProjectCard({
  brief,
  place,
  onDelete,
}: {
  brief: ProjectBrief;
  place: number;
  onDelete: () => void;
}) {
  const timeAgo = useTimeAgo();
  const { id, kind, title, premise, chapterCount, wordCount, updatedAt } = brief;
  return (
    <Card
      className={styles.card}
      style={appearAfter(place, 40)}
      data-tone={projectKindTone(kind)}
      onPress={() => go.workbench(id)}
      pressLabel={title}
    >
      <div className={styles.top}>
        <KindBadge kind={kind} />
        <span className={styles.faint}>{timeAgo(updatedAt)}</span>
        <IconButton size="sm" tone="danger" icon={<Trash2 />} label="删除作品" onClick={onDelete} />
      </div>
      <h2 className={styles.title}>{title}</h2>
      <p className={styles.premise}>{premise || "（暂无设定）"}</p>
      <div className={styles.foot}>
        <span>
          {chapterCount} {PROJECT_KIND_META[kind]?.unit}
        </span>
        <span>{wordCount > 0 ? `${compactNum(wordCount)} 字` : "未开始"}</span>
        <span className={styles.enter}>
          进入工坊 <ArrowRight size={14} aria-hidden />
        </span>
      </div>
    </Card>
  );
}
