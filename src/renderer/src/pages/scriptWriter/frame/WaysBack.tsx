import type { Chapter, Project } from "../../../../../shared/types/project.ts";
import type { ListRun } from "../../../../../shared/work/unfinishedRun.ts";
import { KeptLists } from "../../../assets/KeptLists.tsx";
import type { WriterStepId } from "../../../shell/router.ts";
import { ReplacedCards } from "../characters/ReplacedCards.tsx";
import type { WriterPanelProps } from "../writerPanel.ts";
import { startWriterRun, useWriterRun } from "../writerRuns.ts";
import { LostTexts } from "./LostTexts.tsx";
import { ReplacedText } from "./ReplacedText.tsx";

/** The steps in which the chapter's text is worked on. */
const TEXT_STEPS: readonly WriterStepId[] = ["parse", "diagnose", "dialogue"];

/** The steps in which a run makes one of the episode's lists. */
const LIST_RUNS: Partial<Record<WriterStepId, ListRun>> = {
  parse: "episode-scenes",
  shots: "scene-shots",
};

/** Stand above a step's panel: each offers again what was replaced there. */
export function WaysBack({ step, work }: { step: WriterStepId; work: WriterPanelProps }) {
  const { project, chapter } = work;
  const kind = LIST_RUNS[step];
  if (!project) return null;
  return (
    <>
      <LostTexts project={project} />
      {TEXT_STEPS.includes(step) && <ReplacedText {...work} />}
      {step === "characters" && <ReplacedCards projectId={project.id} />}
      {chapter && kind && (
        <EpisodeLists key={kind} project={project} chapter={chapter} kind={kind} />
      )}
    </>
  );
}

/** What a run didn't finish can be tried again where its failure stands. */
function EpisodeLists({
  project,
  chapter,
  kind,
}: {
  project: Project;
  chapter: Chapter;
  kind: ListRun;
}) {
  const { isBusy, failures } = useWriterRun(kind);
  const hasRetry = failures.some(({ request }) => request?.targetId === chapter.id);
  return (
    <KeptLists
      projectId={project.id}
      chapter={chapter}
      shown={kind === "scene-shots" ? "shots" : "scenes"}
      onGoOn={
        isBusy || hasRetry ? undefined : (missing) => startWriterRun(kind, project.id, missing)
      }
    />
  );
}
