import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";

/** What a prompt is written from; each pipeline kind reads only the fields it needs. */
export interface PromptContext {
  project: Project;
  volume?: Volume;
  chapter?: Chapter;
  /** The chapter context: settings, ledger and what happened so far. */
  memory?: string;
  instruction?: string;
}

export interface PromptPair {
  system: string;
  user: string;
}

export type PromptBuilder = (context: PromptContext) => PromptPair;
