import { BookOpen, Clapperboard, Film, FolderOpen, Scissors, Settings } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import type { CapcutStatus } from "../../../../shared/types/capcut.ts";
import type { Project, ProjectBrief } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { goSettingsSection } from "../../shell/settingsFocus.ts";
import { sortStudioBriefs, studioOption } from "../../stores/projects/studioBriefs.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { EmptyCard } from "../../widgets/EmptyCard.tsx";
import { FailedState, PageLoading } from "../../widgets/EmptyState.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Select } from "../../widgets/Select.tsx";
import { CapcutEmpty } from "./CapcutEmpty.tsx";
import styles from "./CapcutPage.module.css";
import { CapcutWorkspace } from "./CapcutWorkspace.tsx";
import { useCapcutDrafts } from "./useCapcutDrafts.ts";
import { useChosenWork } from "./useChosenWork.ts";

/** Turns the shots and texts of a work into a draft of the video editor. */
export default function CapcutPage() {
  const { loading, briefs, hasFailed, status, load } = useEntry();
  const work = useChosenWork(briefs[0]?.id);
  const toast = useToast();

  const openDocs = () => {
    api.capcut.openDocs().catch(() => toast("无法打开技能文档", "error"));
  };
  const gotoSettings = () => goSettingsSection("extensions");
  // What kept the list from being read kept the chosen work too.
  const retry = () => {
    work.choose(work.projectId);
    void load();
  };

  function body() {
    if (loading || work.isReading) return <PageLoading label="加载剪映配置与草稿…" />;
    if (hasFailed) return <FailedState title="作品列表加载失败" onRetry={retry} />;
    const [first] = briefs;
    if (!first) return <CapcutEmpty onCreate={go.projects} onScript={() => go.scriptWriter()} />;
    if (work.failure) {
      return <FailedState title={work.failure} onRetry={() => work.choose(work.projectId)} />;
    }
    if (!work.project) return <ChoiceCard first={first} onChoose={work.choose} />;
    return (
      <CapcutWorkspace
        key={work.project.id}
        project={work.project}
        status={status}
        onSettings={gotoSettings}
      />
    );
  }

  return (
    <PageFrame
      header={
        <>
          <Header project={work.project} onDocs={openDocs} onSettings={gotoSettings} />
          <div className={styles.bar}>
            <WorkSelect
              briefs={briefs}
              loading={loading}
              value={work.projectId}
              onChange={work.choose}
            />
            <p>把作品的分镜与文案一键转成剪映草稿。</p>
          </div>
        </>
      }
    >
      {body()}
    </PageFrame>
  );
}

/** What the page starts from. Works that can't be listed are a failure; the rest has its own signs. */
function useEntry() {
  const [loading, setLoading] = useState(true);
  const [briefs, setBriefs] = useState<ProjectBrief[]>([]);
  const [hasFailed, setHasFailed] = useState(false);
  const [status, setStatus] = useState<CapcutStatus | null>(null);

  const load = useCallback(async () => {
    setLoading(true);
    const [works, service] = await Promise.allSettled([
      api.projects.list(),
      api.capcut.status(),
      useCapcutDrafts.getState().enter(),
    ]);
    if (works.status === "fulfilled") setBriefs(sortStudioBriefs(works.value));
    setHasFailed(works.status === "rejected");
    setStatus(service.status === "fulfilled" ? service.value : null);
    setLoading(false);
  }, []);
  useEffect(() => void load(), [load]);

  return { loading, briefs, hasFailed, status, load };
}

function Header({
  project,
  onDocs,
  onSettings,
}: {
  project: Project | null;
  onDocs: () => void;
  onSettings: () => void;
}) {
  return (
    <PageHeader
      mark={<IconTile icon={<Scissors />} tone="secondary" />}
      eyebrow={`漫剧工作室 · ${PAGE_LABEL.capcut}`}
      title={PAGE_LABEL.capcut}
      aside={project && <KindBadge kind={project.kind} />}
      actions={
        <>
          <Button variant="quiet" icon={<BookOpen />} onClick={onDocs}>
            技能文档
          </Button>
          <Button variant="quiet" icon={<Settings />} onClick={onSettings}>
            去设置
          </Button>
          <Button
            variant="quiet"
            icon={<Clapperboard />}
            onClick={() => go.scriptWriter(project?.id)}
          >
            {PAGE_LABEL.scriptWriter}
          </Button>
          <Button variant="quiet" icon={<Film />} onClick={go.comic}>
            漫剧首页
          </Button>
        </>
      }
    />
  );
}

function WorkSelect({
  briefs,
  loading,
  value,
  onChange,
}: {
  briefs: readonly ProjectBrief[];
  loading: boolean;
  value: string;
  onChange: (projectId: string) => void;
}) {
  const works = briefs.map(studioOption);
  const isListed = briefs.some(({ id }) => id === value);
  // An address may name a work that isn't there: then none of the others looks chosen.
  const unlisted = { value, label: "选择作品", disabled: true };
  return (
    <Select
      aria-label="选择作品"
      className={styles.works}
      disabled={works.length === 0}
      value={works.length === 0 ? "" : value}
      options={
        works.length === 0
          ? [{ value: "", label: loading ? "加载中…" : "（暂无作品）" }]
          : isListed
            ? works
            : [unlisted, ...works]
      }
      onChange={onChange}
    />
  );
}

function ChoiceCard({
  first,
  onChoose,
}: {
  first: ProjectBrief;
  onChoose: (projectId: string) => void;
}) {
  return (
    <EmptyCard
      icon={<FolderOpen aria-hidden />}
      title="选择一部作品"
      desc="在顶部下拉选择作品后，会显示将生成的分镜数、文案条数与预计时长。"
      action={
        <>
          <Button variant="primary" onClick={() => onChoose(first.id)}>
            选择《{first.title || "第一部作品"}》
          </Button>
          <Button onClick={go.projects}>全部作品</Button>
        </>
      }
    />
  );
}
