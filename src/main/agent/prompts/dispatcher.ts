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

function tableOf(genre: typeof novel & Partial<typeof shortDrama>): PromptTable {
  return {
    outline: genre.outlinePrompt,
    characters: genre.charactersPrompt,
    worldbook: genre.worldbookPrompt,
    "volume-outline": genre.volumeOutlinePrompt,
    "chapter-draft": genre.chapterDraftPrompt,
    "chapter-review": null,
    "episode-scenes": genre.episodeScenesPrompt ?? null,
    "scene-shots": genre.sceneShotsPrompt ?? null,
    summary: genre.summaryPrompt,
    "idea-expand": genre.ideaExpandPrompt,
  };
}

const TABLES: Record<ProjectKind, PromptTable> = {
  novel: tableOf(novel),
  short_drama: tableOf(shortDrama),
  comic_drama: tableOf(comicDrama),
};

/** What a redraft is to write anew. */
const WHOLE_TEXT: Record<ProjectKind, string> = {
  novel: "全文",
  short_drama: "全剧本",
  comic_drama: "全话脚本",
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

/** The chapter-draft prompt once more, with what the review found in the failed draft. */
export function buildRedraftPrompt(
  { kind }: Project,
  base: PromptPair,
  issues: string[],
  suggestion: string,
  prevText: string,
): PromptPair {
  const notice = `【本轮是重生成】上一稿审校未达标（综合分<60）。你必须修复以下问题后重写${WHOLE_TEXT[kind]}，其余优点保留：`;
  const numbered = issues.map((issue, index) => `${index + 1}. ${issue}`).join("\n");
  const advice = suggestion ? `\n审校总建议：${suggestion}` : "";
  return {
    system: `${base.system}\n\n${notice}\n${numbered}${advice}`,
    user: `${base.user}\n\n（上一稿全文。除非审校意见或提纲另有要求，其中发生的事都要保留）\n${prevText}`,
  };
}
