import { ArrowRight, BookOpen, ChevronDown, ListTree, Plus } from "lucide-react";
import type { Project, Volume } from "../../../../shared/types/project.ts";
import { nothingToPlan } from "../../../../shared/work/volumePlan.ts";
import { go } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { EmptyState, PageLoading } from "../../widgets/EmptyState.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { LostSynopsis } from "./LostSynopsis.tsx";
import styles from "./PlanArea.module.css";
import { addVolume } from "./planActions.ts";
import { usePlannedProject } from "./plannedWork.ts";
import { startRun, useIsPlanning, usePlanned, usePlanRun } from "./planRun.ts";
import { VolumeCard } from "./VolumeCard.tsx";

export function PlanArea({ isLoading }: { isLoading: boolean }) {
  const project = usePlannedProject();
  const isReading = useProjects(({ detailLoading }) => detailLoading !== null);
  if (!project && (isLoading || isReading)) return <PageLoading label="载入作品卷章…" />;
  return (
    <>
      <PlannedText />
      <LostSynopsis project={project} />
      {!project ? (
        <EmptyState
          icon={<BookOpen size={24} />}
          title="选择一个作品开始规划"
          desc="从上方下拉框选择长篇小说，即可查看卷 / 章结构与生成大纲。"
        />
      ) : (
        <>
          {project.volumes.length === 0 ? (
            <NoVolumes projectId={project.id} />
          ) : (
            <Volumes project={project} />
          )}
          <footer className={styles.foot}>
            正文在工坊里继续处理
            <Button endIcon={<ArrowRight />} onClick={() => go.workbench(project.id)}>
              在工坊打开
            </Button>
          </footer>
        </>
      )}
    </>
  );
}

/** What the last run brought, to be read in one piece. */
function PlannedText() {
  const { isResultOpen } = usePlanRun();
  const { text } = usePlanned();
  if (!text) return null;
  return (
    <Card className={styles.result}>
      <button
        type="button"
        aria-expanded={isResultOpen}
        onClick={() => usePlanRun.setState({ isResultOpen: !isResultOpen })}
      >
        <b>生成结果</b>
        {isResultOpen ? "收起" : "展开"}
        <ChevronDown size={15} aria-hidden />
      </button>
      {isResultOpen && <Markdown className={styles.text} keepLines text={text} />}
    </Card>
  );
}

function NoVolumes({ projectId }: { projectId: string }) {
  const busy = useIsPlanning();
  return (
    <EmptyState
      icon={<ListTree size={24} />}
      title="这部作品还没有卷"
      desc="先「新增卷」，或直接生成全书大纲让 AI 搭好卷章骨架。"
      action={
        <>
          <Button icon={<Plus />} disabled={busy} onClick={() => addVolume(projectId)}>
            新增卷
          </Button>
          <Button
            icon={<ListTree />}
            disabled={busy}
            onClick={() => startRun({ kind: "outline", projectId })}
          >
            生成全书大纲
          </Button>
        </>
      }
    />
  );
}

function Volumes({ project: { id: projectId, volumes, target } }: { project: Project }) {
  return (
    <>
      {byOrder(volumes).map((volume) => (
        <VolumeCard
          key={volume.id}
          projectId={projectId}
          volume={volume}
          chapters={byOrder(volume.chapters)}
          missing={nothingToPlan(volume, target)}
          onPlan={() => startRun({ kind: "volume-outline", projectId, targetId: volume.id })}
        />
      ))}
    </>
  );
}

function byOrder<T extends Pick<Volume, "order">>(items: readonly T[]): T[] {
  return items.toSorted((a, b) => a.order - b.order);
}
