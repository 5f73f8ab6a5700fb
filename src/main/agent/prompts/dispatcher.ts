import { PROJECT_KIND_META } from "../../../shared/kinds.ts";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { Project, ProjectKind } from "../../../shared/types/project.ts";
import * as comicDrama from "./comicDrama.ts";
import * as novel from "./novel.ts";
import { renderSections } from "./shared.ts";
import * as shortDrama from "./shortDrama.ts";
import type { PromptBuilder, PromptContext, PromptPair } from "./types.ts";

export { JSON_ONLY_SUFFIX, jsonOnly, projectFactSheet } from "./shared.ts";
export type { PromptContext, PromptPair } from "./types.ts";

/** Null: the genre has no such prompt. The chapter review writes its own, for every genre. */
type PromptTable = Record<PipelineKind, PromptBuilder | null>;

const NOVEL_TABLE: PromptTable = {
  outline: novel.outlinePrompt,
  characters: novel.charactersPrompt,
  worldbook: novel.worldbookPrompt,
  "volume-outline": novel.volumeOutlinePrompt,
  "chapter-draft": novel.chapterDraftPrompt,
  "chapter-review": null,
  "episode-scenes": null,
  "scene-shots": null,
  summary: novel.summaryPrompt,
  "idea-expand": novel.ideaExpandPrompt,
};

const DRAMA_TABLE: PromptTable = {
  outline: shortDrama.outlinePrompt,
  characters: shortDrama.charactersPrompt,
  worldbook: shortDrama.worldbookPrompt,
  "volume-outline": shortDrama.volumeOutlinePrompt,
  "chapter-draft": shortDrama.chapterDraftPrompt,
  "chapter-review": null,
  "episode-scenes": shortDrama.episodeScenesPrompt,
  "scene-shots": shortDrama.sceneShotsPrompt,
  summary: shortDrama.summaryPrompt,
  "idea-expand": shortDrama.ideaExpandPrompt,
};

const COMIC_TABLE: PromptTable = {
  outline: comicDrama.outlinePrompt,
  characters: comicDrama.charactersPrompt,
  worldbook: comicDrama.worldbookPrompt,
  "volume-outline": comicDrama.volumeOutlinePrompt,
  "chapter-draft": comicDrama.chapterDraftPrompt,
  "chapter-review": null,
  "episode-scenes": comicDrama.episodeScenesPrompt,
  "scene-shots": comicDrama.sceneShotsPrompt,
  summary: comicDrama.summaryPrompt,
  "idea-expand": comicDrama.ideaExpandPrompt,
};

const TABLES: Record<ProjectKind, PromptTable> = {
  novel: NOVEL_TABLE,
  short_drama: DRAMA_TABLE,
  comic_drama: COMIC_TABLE,
};

const REDRAFT = {
  novel: novel.chapterRedraftPrompt,
  short_drama: shortDrama.chapterRedraftPrompt,
  comic_drama: comicDrama.chapterRedraftPrompt,
};

// The kind arrives unchecked from the UI: "constructor" must not find what every object inherits.
function findBuilder(genre: ProjectKind, kind: PipelineKind): PromptBuilder | null {
  return Object.hasOwn(TABLES[genre], kind) ? TABLES[genre][kind] : null;
}

export function supportsKind(kind: ProjectKind, p: PipelineKind): boolean {
  return findBuilder(kind, p) !== null;
}

export function buildPrompt({
  kind,
  about = [],
  ...context
}: PromptContext & { kind: PipelineKind }): PromptPair {
  const genre = context.project.kind;
  const builder = findBuilder(genre, kind);
  if (!builder) throw new Error(`${PROJECT_KIND_META[genre].label}体裁不支持「${kind}」流水线`);
  const { system, user } = builder(context);
  return { system, user: [user, renderSections(about)].filter(Boolean).join("\n\n") };
}

export function buildRedraftPrompt(
  project: Project,
  base: PromptPair,
  issues: string[],
  suggestion: string,
  prevText: string,
): PromptPair {
  return REDRAFT[project.kind](base, issues, suggestion, prevText);
}
