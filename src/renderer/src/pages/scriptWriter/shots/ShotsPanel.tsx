import { Camera, RotateCw, Sparkles } from "lucide-react";
import { useState } from "react";
import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import { hasOtherScenes, isOfOldScript } from "../../../../../shared/work/madeFrom.ts";
import { unfinishedRun } from "../../../../../shared/work/unfinishedRun.ts";
import { KeepListsButton } from "../../../assets/KeepListsButton.tsx";
import { go } from "../../../shell/router.ts";
import { NO_SCENES } from "../../../stores/projects/projectLabels.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { SegmentedControl } from "../../../widgets/SegmentedControl.tsx";
import type { Missing } from "../../../widgets/useMissing.tsx";
import { FreeModeNotice } from "../frame/FreeModeNotice.tsx";
import { NoChapterNotice } from "../frame/NoChapterNotice.tsx";
import { OverwriteNotice } from "../frame/OverwriteNotice.tsx";
import { RunProgress } from "../frame/RunProgress.tsx";
import { useScriptText } from "../scriptTexts.ts";
import { showStep } from "../useScriptWriter.ts";
import { panelKey, type WriterPanelProps } from "../writerPanel.ts";
import { startWriterRun, useWriterRun } from "../writerRuns.ts";
import { ShotTable } from "./ShotTable.tsx";
import { VideoTab } from "./VideoTab.tsx";

/** Breaks the scenes of a chapter into shots, and hands each shot on to a video. */
export function ShotsPanel({ project, chapter }: WriterPanelProps) {
  if (!project) return <FreeModeNotice step="shots" />;
  if (!chapter) {
    return (
      <NoChapterNotice desc="先到「大纲与分集」生成卷章结构，或到作品页新建一集，再回来做分镜。" />
    );
  }
  return <ShotsCard project={project} chapter={chapter} />;
}

function ShotsCard({ project, chapter }: { project: Project; chapter: Chapter }) {
  const { scenes, shots } = chapter;
  const [tab, setTab] = useState<"boards" | "video">("boards");
  const [selectedId, setSelectedId] = useState("");
  const [isAsking, setAsking] = useState(false);
  const { isBusy } = useWriterRun("scene-shots");
  // Shots are made from the stored script.
  const { isTyped } = useScriptText(panelKey("parse", { project, chapter }), chapter);
  const isOld = isOfOldScript(chapter) || (isTyped && scenes.length > 0);
  const toast = useToast();
  const noScenes = project.kind === "novel" && NO_SCENES;
  // After a new shot list it is the first one again.
  const selected = shots.find(({ id }) => id === selectedId) ?? shots[0];

  async function runShots(isSure: boolean) {
    if (scenes.length === 0) {
      toast("请先在「剧本解析」完成拆场，再生成分镜", "error");
      return;
    }
    const hasToAsk = shots.length > 0 && !isSure;
    setAsking(hasToAsk);
    if (hasToAsk) return;
    await startWriterRun("scene-shots", project.id, { targetId: chapter.id, overwrite: true });
  }

  async function retry() {
    const missing = unfinishedRun(chapter, "scene-shots")?.request;
    if (missing) await startWriterRun("scene-shots", project.id, missing);
    else await runShots(false);
  }

  const tabLabel = (name: string) => (
    <>
      {name} <Badge>{shots.length}</Badge>
    </>
  );

  return (
    <Section
      title="分镜与出片"
      aside={
        <SegmentedControl
          label="分镜与出片"
          value={tab}
          segments={[
            { value: "boards", label: tabLabel("分镜表") },
            { value: "video", label: tabLabel("出片") },
          ]}
          onChange={setTab}
        />
      }
      action={
        <>
          {shots.length > 0 && (
            <Button
              icon={<RotateCw />}
              disabled={isBusy}
              missing={noScenes}
              onClick={() => runShots(false)}
            >
              重新生成
            </Button>
          )}
          <Button
            variant={tab === "boards" ? "primary" : "plain"}
            icon={<Sparkles />}
            busy={isBusy}
            busyText="生成中…"
            missing={noScenes}
            onClick={() => runShots(false)}
          >
            生成分镜
          </Button>
        </>
      }
    >
      <RunProgress kind="scene-shots" project={project} chapterId={chapter.id} onRetry={retry} />
      {isAsking && (
        <OverwriteNotice
          confirmLabel="确认覆盖"
          onConfirm={() => runShots(true)}
          onCancel={() => setAsking(false)}
        >
          本集已有 {shots.length} 个镜头，重新生成会覆盖现有分镜。
        </OverwriteNotice>
      )}
      {isOld && (
        <Notice
          tone="warning"
          action={
            <>
              <Button size="sm" onClick={() => showStep("parse")}>
                去解析并拆场
              </Button>
              {shots.length > 0 && !isTyped && !hasOtherScenes(chapter) && (
                <Button size="sm" disabled={isBusy} onClick={() => runShots(false)}>
                  生成分镜
                </Button>
              )}
              {!isTyped && <KeepListsButton projectId={project.id} chapters={[chapter]} />}
            </>
          }
        >
          {`剧本后来改过，${shots.length > 0 ? "场次和镜头" : "场次"}还是照旧剧本做的。`}
          {isTyped && "如果不用重做，请先到「剧本解析」点「仅保存」。"}
        </Notice>
      )}
      {tab === "video" && (
        <VideoTab
          project={project}
          chapter={chapter}
          selected={selected}
          onSelect={setSelectedId}
          onEdit={() => setTab("boards")}
        />
      )}
      {tab === "boards" && shots.length === 0 && (
        <NoShots noScenes={noScenes} hasScenes={scenes.length > 0} />
      )}
      {tab === "boards" && shots.length > 0 && (
        <ShotTable
          place={{ projectId: project.id, chapterId: chapter.id }}
          shots={shots}
          selectedId={selected?.id}
          onMakeVideo={(shotId) => {
            setSelectedId(shotId);
            setTab("video");
          }}
        />
      )}
    </Section>
  );
}

function NoShots({ noScenes, hasScenes }: { noScenes: Missing; hasScenes: boolean }) {
  const desc = hasScenes
    ? "点击右上角「生成分镜」，AI 会按场输出镜头表与提示词。"
    : "先到「剧本解析」完成拆场，再生成分镜。";
  const way = !hasScenes && <Button onClick={() => showStep("parse")}>去剧本解析</Button>;
  return (
    <EmptyCard
      icon={<Camera aria-hidden />}
      title="还没有分镜"
      desc={noScenes ? `${noScenes}。` : desc}
      action={noScenes ? <Button onClick={go.projects}>去作品页</Button> : way}
    />
  );
}
