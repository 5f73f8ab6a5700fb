import type { ProjectKind } from "../../../shared/types/project.ts";
import type { Tone } from "./tone.ts";

const PROJECT_KIND_TONE: Record<ProjectKind, Tone> = {
  novel: "primary",
  short_drama: "gold",
  comic_drama: "secondary",
};

export function projectKindTone(kind: string): Tone {
  return Object.hasOwn(PROJECT_KIND_TONE, kind)
    ? PROJECT_KIND_TONE[kind as ProjectKind]
    : "secondary";
}
