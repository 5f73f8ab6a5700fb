export type DocKind = "story" | "character" | "outline" | "storyboard" | "script" | "note";

export interface WorkspaceDoc {
  id: string;
  /** File name, extension included. */
  title: string;
  kind: DocKind;
  /** Markdown source. */
  content: string;
  updatedAt: string;
}

export interface DirectorCamera {
  /** Degrees around the subject. */
  azimuth: number;
  /** Degrees above the horizon. */
  elevation: number;
  /** Metres. */
  distance: number;
  /** Field of view in degrees. */
  fov: number;
}

export interface DirectorKeyframe {
  id: string;
  label: string;
  camera: DirectorCamera;
  prompt: string;
  /** Travel time to the next keyframe; on the last one, how long the camera holds. */
  durationSec: number;
  motion: string;
}

export interface DirectorScene {
  name: string;
  environment: string;
  keyframes: DirectorKeyframe[];
  updatedAt: string;
}
