import { Clapperboard, Film, LayoutGrid, Plus, Scissors } from "lucide-react";
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { sortStudioBriefs, studioOption } from "../../../stores/projects/studioBriefs.ts";
import { flattenChapters } from "../../../stores/projects/volumes.ts";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { KindBadge } from "../../../widgets/KindBadge.tsx";
import { PageHeader } from "../../../widgets/PageHeader.tsx";
import { SegmentedControl } from "../../../widgets/SegmentedControl.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { unitOf } from "../units.ts";
import {
  chooseChapter,
  chooseWork,
  isOpening,
  toFreeMode,
  toWorkMode,
  useScriptWriter,
} from "../useScriptWriter.ts";
import styles from "./WriterHeader.module.css";

export function WriterHeader({
  project,
  chapter,
}: {
  project: Project | null;
  chapter: Chapter | null;
}) {
  return (
    <>
      <PageHeader
        mark={<IconTile icon={<Clapperboard />} tone="primary" />}
        eyebrow={`漫剧工作室 · ${PAGE_LABEL.scriptWriter}`}
        title={PAGE_LABEL.scriptWriter}
        aside={project && <KindBadge kind={project.kind} />}
        desc="剧本解析 → 诊断 → 大纲 / 人物 / 对白 → 分镜与出片；诊断按 zevado-deruza 六维执行，问题可直接套用修正稿。"
        className={styles.header}
      />
      <div className={styles.bar}>
        <ModeSwitch />
        <WorkSelect />
        <ChapterSelect project={project} chapter={chapter} />
        {project && (
          <IconButton
            icon={<Plus />}
            label={`去${PAGE_LABEL.workbench}加${unitOf(project)}`}
            onClick={() => go.workbench(project.id)}
          />
        )}
        <div className={styles.ways}>
          <Button variant="quiet" icon={<Scissors />} onClick={() => go.capcut(project?.id)}>
            {PAGE_LABEL.capcut}
          </Button>
          <Button variant="quiet" icon={<Film />} onClick={go.comic}>
            漫剧首页
          </Button>
          <Button
            variant="quiet"
            icon={<LayoutGrid />}
            missing={!project && "请先选择作品"}
            onClick={() => go.canvas(project?.id)}
          >
            画布
          </Button>
        </div>
      </div>
    </>
  );
}

function ModeSwitch() {
  const mode = useScriptWriter((state) => state.mode);
  const hasWorks = useProjects(({ briefs }) => briefs.length > 0);
  return (
    <SegmentedControl
      label="选择创作模式"
      value={mode}
      segments={[
        { value: "work", label: "作品模式", disabled: !hasWorks && mode === "free" },
        { value: "free", label: "自由剧本" },
      ]}
      onChange={(next) => (next === "work" ? toWorkMode() : toFreeMode())}
    />
  );
}

function WorkSelect() {
  const { mode, projectId } = useScriptWriter();
  const briefs = sortStudioBriefs(useProjects((state) => state.briefs));
  const isListed = briefs.some(({ id }) => id === projectId);
  const isUnknown = useScriptWriter(isOpening);
  return (
    <Select
      aria-label="选择作品"
      className={styles.work}
      value={mode === "work" ? projectId : ""}
      options={[
        { value: "", label: "自由剧本模式" },
        ...briefs.map(studioOption),
        // An address may name a work that isn't there: none of the others may look chosen.
        ...(isListed || !projectId
          ? []
          : [{ value: projectId, label: isUnknown ? "加载中…" : "选择作品", disabled: true }]),
      ]}
      onChange={(id) => (id ? chooseWork(id) : toFreeMode())}
    />
  );
}

function ChapterSelect({ project, chapter }: { project: Project | null; chapter: Chapter | null }) {
  const chapters = project ? flattenChapters(project) : [];
  const isUnknown = useScriptWriter(isOpening);
  return (
    <Select
      aria-label="选择集 / 章"
      className={styles.chapter}
      disabled={!chapter}
      value={chapter?.id ?? ""}
      options={
        chapters.length > 0
          ? chapters.map(({ chapter: { id, title } }, place) => ({
              value: id,
              label: `${place + 1}. ${title}`,
            }))
          : [{ value: "", label: isUnknown ? "加载中…" : "（暂无章节）" }]
      }
      onChange={chooseChapter}
    />
  );
}
