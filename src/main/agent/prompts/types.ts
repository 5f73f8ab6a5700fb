import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";

/** What a prompt is written from; each pipeline kind reads only the fields it needs. */
export interface PromptContext {
  project: Project;
  volume?: Volume;
  chapter?: Chapter;
  /** The chapter context: settings, ledger and what happened so far. */
  memory?: string;
  instruction?: string;
  /** How many volumes, chapters or scenes to ask for now, when it isn't as many as usual. */
  count?: number;
  /** The number of the chapter's first scene, when the ones before it are left out. */
  firstScene?: number;
  /** Stands below the builder's own text: what this request is about when it is one of several. */
  about?: PromptSection[];
}

export interface PromptSection {
  title: string;
  body?: string;
}

export interface PromptPair {
  system: string;
  user: string;
}

export type PromptBuilder = (context: PromptContext) => PromptPair;
