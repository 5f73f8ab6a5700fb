import type { CanvasDoc } from "./canvas.ts";
import type { DirectorScene, WorkspaceDoc } from "./workspace.ts";

export type ProjectKind = "novel" | "short_drama" | "comic_drama";

export type ChapterStatus = "idea" | "outlined" | "drafted" | "reviewed" | "final";

export type CharacterRole = "protagonist" | "supporting" | "antagonist" | "extra";

export type ContinuityType = "foreshadow" | "event" | "state";

export type ShotSize = "ECU" | "CU" | "MCU" | "MS" | "MFS" | "FS" | "WS" | "EWS";

export type CameraMovement =
  | "static"
  | "pan"
  | "tilt"
  | "dolly-in"
  | "dolly-out"
  | "tracking"
  | "crane"
  | "handheld"
  | "zoom"
  | "rack-focus";

export type MediaType = "live" | "image" | "video";

export interface ProjectTarget {
  volumes: number;
  chaptersPerVolume: number;
  wordsPerChapter: number;
  episodeMinutes?: number;
}

export interface StyleBible {
  globalStyle: string;
  cameraLanguage: string;
  artDirection: string;
}

export interface CharacterVariation {
  id: string;
  label: string;
  description: string;
}

export interface CharacterCard {
  id: string;
  name: string;
  aliases: string[];
  role: CharacterRole;
  profile: string;
  appearance: string;
  variations: CharacterVariation[];
  statusNotes: string;
}

export interface WorldbookEntry {
  id: string;
  key: string;
  content: string;
}

export interface ContinuityEntry {
  id: string;
  type: ContinuityType;
  /** The title of the chapter that registered the entry. */
  chapterRef: string;
  description: string;
  status: "open" | "resolved";
  resolvedAt?: string;
}

export interface Scene {
  id: string;
  order: number;
  title: string;
  location: string;
  timeOfDay: string;
  synopsis: string;
  characterIds: string[];
}

export interface Shot {
  id: string;
  order: number;
  sceneId: string;
  shotSize: ShotSize;
  cameraMovement: CameraMovement;
  actionSummary: string;
  dialogue: string;
  characterIds: string[];
  visualPrompt: string;
  durationSec: number;
  mediaType: MediaType;
}

export interface ReviewDimension {
  name: string;
  score: number;
  comment: string;
}

export interface ReviewResult {
  score: number;
  dimensions: ReviewDimension[];
  issues: string[];
  suggestion: string;
}

export interface Chapter {
  id: string;
  title: string;
  order: number;
  status: ChapterStatus;
  synopsis: string;
  beats: string[];
  content: string;
  summary: string;
  wordCount: number;
  review: ReviewResult | null;
  scenes: Scene[];
  shots: Shot[];
}

export interface Volume {
  id: string;
  title: string;
  order: number;
  premise: string;
  chapters: Chapter[];
}

export type ArtifactKind =
  | "outline"
  | "characters"
  | "chapter-outline"
  | "chapter-draft"
  | "chapter-review"
  | "scenes"
  | "shots"
  | "summary"
  | "chat";

/** The trace of one model call. */
export interface Artifact {
  id: string;
  kind: ArtifactKind;
  refId: string;
  prompt: string;
  providerId: string;
  model: string;
  createdAt: string;
  content: string;
  meta?: Record<string, string | number>;
}

export interface Project {
  id: string;
  kind: ProjectKind;
  title: string;
  premise: string;
  target: ProjectTarget;
  characters: CharacterCard[];
  worldbook: WorldbookEntry[];
  styleBible: StyleBible;
  volumes: Volume[];
  continuity: ContinuityEntry[];
  artifacts: Artifact[];
  docs?: WorkspaceDoc[];
  director?: DirectorScene;
  canvas?: CanvasDoc;
  createdAt: string;
  updatedAt: string;
}

export interface ProjectInit {
  kind: ProjectKind;
  title: string;
  premise: string;
  target: Partial<ProjectTarget>;
}

export interface ProjectBrief {
  id: string;
  kind: ProjectKind;
  title: string;
  premise: string;
  chapterCount: number;
  wordCount: number;
  updatedAt: string;
  createdAt: string;
}

export type ExportFormat = "md" | "txt" | "json";
