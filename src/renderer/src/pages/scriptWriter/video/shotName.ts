import type { Project } from "../../../../../shared/types/project.ts";

/** Names the shot that a video was asked for; empty for a video without one. */
export function shotName(
  { volumes }: Pick<Project, "volumes">,
  shotId: string | undefined,
): string {
  if (!shotId) return "";
  for (const { title, shots } of volumes.flatMap(({ chapters }) => chapters)) {
    const shot = shots.find(({ id }) => id === shotId);
    if (shot) return `${title} · 镜头 ${shot.order}`;
  }
  return "原来的镜头已不在";
}
