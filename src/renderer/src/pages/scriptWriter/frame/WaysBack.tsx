import { KeptLists } from "../../../assets/KeptLists.tsx";
import type { WriterStepId } from "../../../shell/router.ts";
import { ReplacedCards } from "../characters/ReplacedCards.tsx";
import type { WriterPanelProps } from "../writerPanel.ts";
import { LostTexts } from "./LostTexts.tsx";
import { ReplacedText } from "./ReplacedText.tsx";

/** The steps in which the chapter's text is worked on. */
const TEXT_STEPS: readonly WriterStepId[] = ["parse", "diagnose", "dialogue"];

/** Stand above a step's panel: each offers again what was replaced there. */
export function WaysBack({ step, work }: { step: WriterStepId; work: WriterPanelProps }) {
  const { project, chapter } = work;
  if (!project) return null;
  const list = step === "parse" ? "scenes" : step === "shots" ? "shots" : null;
  return (
    <>
      <LostTexts project={project} />
      {TEXT_STEPS.includes(step) && <ReplacedText {...work} />}
      {step === "characters" && <ReplacedCards projectId={project.id} />}
      {chapter && list && <KeptLists projectId={project.id} chapter={chapter} shown={list} />}
    </>
  );
}
