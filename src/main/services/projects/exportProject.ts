import type { Chapter, ExportFormat, Project, Volume } from "../../../shared/types/project.ts";
import { platform } from "../../base/currentPlatform.ts";
import { toJson, writePiecesAtomic } from "../../base/files.ts";
import { getProjectSync } from "./projects.ts";

/** Saves a project where the user wants it. */
export async function exportProject(id: string, format: ExportFormat): Promise<{ path: string }> {
  const project = getProjectSync(id);
  if (!project) throw new Error("作品不存在");
  const path = await platform().pickSaveFile({
    title: "导出作品",
    fileName: `${project.title.replace(/[\\/:*?"<>|]/g, "_")}.${format}`,
    filter: { name: format.toUpperCase(), extension: format },
  });
  if (!path) throw new Error("已取消导出");
  await writePiecesAtomic(path, [Buffer.from(exportText(project, format))]);
  return { path };
}

function exportText(project: Project, format: ExportFormat): string {
  if (format === "json") return toJson(project);
  return format === "md" ? markdownOf(project) : plainTextOf(project);
}

function markdownOf({ title, premise, volumes }: Project): string {
  return join([
    [`# ${title}`, "", `> ${premise}`, ""],
    ...pieces(
      volumes,
      (volume) => [`## ${volume.title}`, ""],
      (chapter) => [`### ${chapter.title}`, "", textOf(chapter), ""],
    ),
  ]);
}

function plainTextOf({ title, premise, volumes }: Project): string {
  return join([
    [title, "", premise, ""],
    ...pieces(
      volumes,
      (volume) => [`【${volume.title}】`, ""],
      (chapter) => [`〖${chapter.title}〗`, textOf(chapter), ""],
    ),
  ]);
}

function pieces(
  volumes: Volume[],
  headVolume: (volume: Volume) => string[],
  writeChapter: (chapter: Chapter) => string[],
): string[][] {
  return volumes.flatMap((volume) => [headVolume(volume), ...volume.chapters.map(writeChapter)]);
}

function textOf(chapter: Chapter): string {
  return chapter.content || "（未生成正文）";
}

function join(blocks: string[][]): string {
  return blocks.flat().join("\n");
}
