import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import type { ProjectInit, ProjectKind, ProjectTarget } from "../../../../shared/types/project.ts";
import { typedForm } from "../../stores/typed/typedForm.ts";
import { unfilled } from "../../widgets/unfilled.ts";
import type { Missing } from "../../widgets/useMissing.tsx";

const PREMISE_LENGTH_AT_LEAST = 5;

export interface WizardForm {
  kind: ProjectKind;
  title: string;
  premise: string;
  volumes: number;
  /** A novel's chapters per volume, a drama's episodes. */
  chapters: number;
  words: number;
  minutes: number;
}

export const EMPTY_FORM: WizardForm = {
  kind: "novel",
  title: "",
  premise: "",
  volumes: 1,
  chapters: 12,
  words: 2400,
  minutes: 2,
};

export const typedWork = typedForm("newWork", EMPTY_FORM);

/** What the second step still lacks. */
export function missingBasics({ title, premise }: WizardForm): Missing {
  const isShort = premise.trim().length < PREMISE_LENGTH_AT_LEAST;
  return (
    unfilled({ 作品标题: title, 一句话设定: premise }) ||
    (isShort && `一句话设定至少写 ${PREMISE_LENGTH_AT_LEAST} 个字`)
  );
}

export function toProjectInit(form: WizardForm): ProjectInit {
  const { kind, title, premise } = form;
  return { kind, title, premise, target: toTarget(form) };
}

function toTarget({ kind, volumes, chapters, words, minutes }: WizardForm): ProjectTarget {
  return kind === "novel"
    ? { volumes, chaptersPerVolume: chapters, wordsPerChapter: words }
    : { volumes: 1, chaptersPerVolume: chapters, wordsPerChapter: 0, episodeMinutes: minutes };
}

export function sizeText({ kind, volumes, chapters, words, minutes }: WizardForm): string {
  return kind === "novel"
    ? `${volumes} 卷 × ${chapters} 章 × ${words} 字`
    : `${chapters} ${PROJECT_KIND_META[kind].unit} × ${minutes} 分钟`;
}

/** What a number field makes of its text; null leaves the value as it is. */
export function readNumber(text: string, min: number, max: number): number | null {
  const value = Number(text);
  return Number.isNaN(value) ? null : Math.min(max, Math.max(min, Math.round(value)));
}
