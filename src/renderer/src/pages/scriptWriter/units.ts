import type { Project } from "../../../../shared/types/project.ts";
import { flattenChapters } from "../../stores/projects/volumes.ts";
import type { WriterPanelProps } from "./writerPanel.ts";

/** The script writer calls every drama's units episodes. */
export function unitOf({ kind }: Pick<Project, "kind">): "章" | "集" {
  return kind === "novel" ? "章" : "集";
}

/** "第 4 集", counted through all volumes; empty without a chapter. */
export function chapterLabel({ project, chapter }: WriterPanelProps): string {
  if (!project || !chapter) return "";
  const place = flattenChapters(project).findIndex((each) => each.chapter.id === chapter.id);
  return `第 ${place + 1} ${unitOf(project)}`;
}
