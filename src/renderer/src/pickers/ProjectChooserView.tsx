import { ArrowRight, Film, Plus } from "lucide-react";
import type { ProjectBrief } from "../../../shared/types/project.ts";
import { Button } from "../widgets/Button.tsx";
import { Card } from "../widgets/Card.tsx";
import { KindBadge } from "../widgets/KindBadge.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";
import { PageHeader } from "../widgets/PageHeader.tsx";
import { SkeletonLine } from "../widgets/Skeleton.tsx";
import styles from "./ProjectChooserView.module.css";

export interface ProjectChooserViewProps {
  title: string;
  desc: string;
  briefs: readonly ProjectBrief[];
  loading: boolean;
  onPick: (projectId: string) => void;
  onCreate: () => void;
}

export function ProjectChooserView({
  title,
  desc,
  briefs,
  loading,
  onPick,
  onCreate,
}: ProjectChooserViewProps) {
  return (
    <PageFrame
      header={
        <PageHeader
          title={title}
          desc={desc}
          actions={
            <Button variant="primary" icon={<Plus />} onClick={onCreate}>
              新建作品
            </Button>
          }
        />
      }
    >
      {loading ? (
        <div className={styles.grid}>
          {["first", "second", "third"].map((card) => (
            <Card key={card} className={styles.card}>
              <SkeletonLine w="60%" h={18} />
              <SkeletonLine h={12} />
            </Card>
          ))}
        </div>
      ) : briefs.length === 0 ? (
        <Card className={styles.empty}>
          <Film size={26} aria-hidden />
          <b>还没有可用的作品</b>
          <p>先新建一部作品（小说 / 短剧 / 漫剧），再回到这里创作。</p>
          <Button variant="primary" onClick={onCreate}>
            去新建作品
          </Button>
        </Card>
      ) : (
        <div className={styles.grid}>
          {briefs.map((brief) => (
            <ProjectCard key={brief.id} brief={brief} onPick={() => onPick(brief.id)} />
          ))}
        </div>
      )}
    </PageFrame>
  );
}

function ProjectCard({ brief, onPick }: { brief: ProjectBrief; onPick: () => void }) {
  return (
    <Card className={styles.card} onPress={onPick} pressLabel={brief.title}>
      <div className={styles.top}>
        <KindBadge kind={brief.kind} plain />
        <span className={styles.count}>
          {brief.chapterCount} 章 · {brief.wordCount.toLocaleString()} 字
        </span>
      </div>
      <h2 className={styles.title}>{brief.title}</h2>
      <p className={styles.premise}>{brief.premise || "（暂无设定）"}</p>
      <span className={styles.enter}>
        进入创作 <ArrowRight size={14} aria-hidden />
      </span>
    </Card>
  );
}
