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

/** A text that another one stands in the place of, or that was never put in its place. */
export interface KeptText {
  id: string;
  text: string;
  author: "person" | "model";
  /**
   * `replaced`: it stood in the chapter. `shortened`: it stood there until most of it was deleted.
   * `waiting`: a run wrote it while the creator was writing, whose text stays.
   */
  reason: "replaced" | "shortened" | "waiting";
  keptAt: string;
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
  /** What can take the text's place again; the first one is offered. */
  keptTexts?: KeptText[];
  /** The fingerprint of the text that a run wrote here last; one that a person changed has another. */
  generated?: string;
}

/** Text as it stands in the editor of a chapter. */
export interface TypedText {
  chapterId: string;
  text: string;
  /** The stored text that the creator had before them. */
  over: string;
  /** Where the chapter comes back, and under which name, when it was taken out meanwhile. */
  volumeId: string;
  title: string;
}

/** A text made elsewhere, to take the place of a chapter's. */
export interface PutText {
  chapterId: string;
  text: string;
  /** A chapter that was only planned counts as drafted from then on. */
  isDraft?: boolean;
}

/** How a chapter's text stands after a change of it, and when that was. */
export type StoredText = Required<Pick<Chapter, "content" | "wordCount" | "keptTexts">> &
  Pick<Project, "updatedAt">;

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

/** The answer is null in place of the project. */
export interface ProjectUpdateOptions {
  quiet: true;
}

/** A change made from a state that was read. */
export interface ProjectEdit {
  /** The `updatedAt` of that state. */
  readAt: string;
  fields: Partial<Omit<Project, "volumes">>;
  volumes?: EditedVolume[];
}

interface EditedVolume extends Omit<Volume, "chapters"> {
  chapters: (Chapter | ChapterAsRead)[];
}

interface ChapterAsRead {
  id: string;
  /** Among the chapters of all volumes. */
  place: number;
}

export interface ProjectBrief {
  id: string;
  kind: ProjectKind;
  title: string;
  premise: string;
  chapterCount: number;
  wordCount: number;
  /** Continuity entries that are still open. */
  openEntryCount: number;
  updatedAt: string;
  createdAt: string;
}

export type ExportFormat = "md" | "txt" | "json";
