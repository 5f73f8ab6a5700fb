import { ArrowRight, Film, Plus } from "lucide-react";
import type { ProjectBrief } from "../../../shared/types/project.ts";
import { workSize } from "../text/format.ts";
import { Button } from "../widgets/Button.tsx";
import { Card } from "../widgets/Card.tsx";
import { EmptyCard } from "../widgets/EmptyCard.tsx";
import { FailedState } from "../widgets/EmptyState.tsx";
import { KindBadge } from "../widgets/KindBadge.tsx";
import { PageFrame } from "../widgets/PageFrame.tsx";
import { PageHeader } from "../widgets/PageHeader.tsx";
import { SkeletonLine } from "../widgets/Skeleton.tsx";
import styles from "./ProjectChooserView.module.css";

export type ProjectListState = "loading" | "shown" | "failed";

export interface ProjectChooserViewProps {
  title: string;
  desc: string;
  briefs: readonly ProjectBrief[];
  state: ProjectListState;
  onRetry: () => void;
  onPick: (projectId: string) => void;
  onCreate: () => void;
}

export function ProjectChooserView({
  title,
  desc,
  briefs,
  state,
  onRetry,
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
            <Button
              variant={briefs.length > 0 ? "primary" : "plain"}
              icon={<Plus />}
              onClick={onCreate}
            >
              新建作品
            </Button>
          }
        />
      }
    >
      {state === "loading" ? (
        <div className={styles.grid}>
          {["first", "second", "third"].map((card) => (
            <Card key={card} className={styles.card}>
              <SkeletonLine w="60%" h={18} />
              <SkeletonLine h={12} />
            </Card>
          ))}
        </div>
      ) : state === "failed" ? (
        <FailedState title="作品列表加载失败" onRetry={onRetry} />
      ) : briefs.length === 0 ? (
        <EmptyCard
          icon={<Film aria-hidden />}
          title="还没有可用的作品"
          desc="先新建一部作品（小说 / 短剧 / 漫剧），再回到这里创作。"
          action={
            <Button variant="primary" onClick={onCreate}>
              去新建作品
            </Button>
          }
        />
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
        <KindBadge kind={brief.kind} />
        <span className={styles.count}>{workSize(brief)}</span>
      </div>
      <h2 className={styles.title}>{brief.title}</h2>
      <p className={styles.premise}>{brief.premise || "（暂无设定）"}</p>
      <span className={styles.enter}>
        进入创作 <ArrowRight size={14} aria-hidden />
      </span>
    </Card>
  );
}
