import { id, list, number, oneOf, record, type TypeOf, text, time } from "../shape.ts";

const docKind = oneOf(["story", "character", "outline", "storyboard", "script", "note"], "note");
export type DocKind = TypeOf<typeof docKind>;

export const workspaceDoc = record({
  id: id(),
  /** File name, extension included. */
  title: text(),
  kind: docKind,
  /** Markdown source. */
  content: text(),
  updatedAt: time(),
});
export interface WorkspaceDoc extends TypeOf<typeof workspaceDoc> {}

const directorCamera = record({
  /** Degrees around the subject. */
  azimuth: number(),
  /** Degrees above the horizon. */
  elevation: number(),
  /** Metres. */
  distance: number(8.5),
  /** Field of view in degrees. */
  fov: number(48),
});
export interface DirectorCamera extends TypeOf<typeof directorCamera> {}

const directorKeyframe = record({
  id: id(),
  label: text(),
  camera: directorCamera,
  prompt: text(),
  /** Travel time to the next keyframe; on the last one, how long the camera holds. */
  durationSec: number(3),
  motion: text(),
});
export interface DirectorKeyframe extends TypeOf<typeof directorKeyframe> {}

export const directorScene = record({
  name: text(),
  environment: text(),
  keyframes: list(directorKeyframe),
  updatedAt: time(),
});
export interface DirectorScene extends TypeOf<typeof directorScene> {}
