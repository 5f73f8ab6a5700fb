import { existsSync, realpathSync } from "node:fs";
import { dirname, isAbsolute, join, relative, sep } from "node:path";
import { EXPORT_CANCELLED } from "../../../shared/exportCancelled.ts";
import { exportName } from "../../../shared/fileName.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import { linesOf } from "../../../shared/text.ts";
import type { Chapter, ExportFormat, Project, Volume } from "../../../shared/types/project.ts";
import { storyOf } from "../../../shared/work/storyOf.ts";
import { platform } from "../../base/currentPlatform.ts";
import { getDataDir, getProjectsDir } from "../../base/dataFolder.ts";
import { toJson, writePiecesAtomic } from "../../base/files.ts";
import { getProjectSync } from "./projects.ts";

const WRITERS: Record<ExportFormat, (project: Project) => string> = {
  md: markdownOf,
  txt: plainTextOf,
  json: toJson,
};

/** Saves a project where the user wants it. */
export async function exportProject(id: string, format: ExportFormat): Promise<{ path: string }> {
  const project = getProjectSync(id);
  if (!project) throw new Error("作品不存在");
  const path = await platform().pickSaveFile({
    title: "导出作品",
    fileName: exportName(project.title, `.${format}`),
    filter: { name: format.toUpperCase(), extension: format },
  });
  if (!path) throw new Error(EXPORT_CANCELLED);
  if (isOurs(path)) throw new Error("不能导出到砚羽自己的数据文件夹，请换一个位置。");
  const temporary = join(dirname(path), `${randomCharacters(8)}.tmp`);
  await writePiecesAtomic(path, [Buffer.from(WRITERS[format](project))], { temporary });
  return { path };
}

/** Whether the file lies, or would lie, among those that the program keeps; links are followed. */
function isOurs(path: string): boolean {
  const place = [path, dirname(path)].find((each) => existsSync(each));
  if (!place) return false;
  const real = realpathSync.native(place);
  return [getDataDir(), getProjectsDir()].some((folder) => {
    const way = relative(realpathSync.native(folder), real);
    return way.split(sep)[0] !== ".." && !isAbsolute(way);
  });
}

function markdownOf(project: Project): string {
  const { title, volumes } = project;
  return joined([
    [`# ${title}`, "", `> ${asWritten(storyOf(project)).replaceAll("\n", "\n> ")}`, ""],
    ...pieces(
      volumes,
      (volume) => [`## ${volume.title}`, ""],
      (chapter) => [`### ${chapter.title}`, "", asWritten(textOf(chapter)), ""],
    ),
  ]);
}

function plainTextOf(project: Project): string {
  const { title, volumes } = project;
  return joined([
    [title, "", storyOf(project), ""],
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

function joined(blocks: string[][]): string {
  return blocks.flat().join("\n");
}

/** For Markdown: each line stays one, and none becomes code, a heading, a hidden tag or a dead link. */
function asWritten(text: string): string {
  const lines = linesOf(text).map((line, place, all) =>
    line
      .trimEnd()
      .replace(/^(?= {4}| {0,3}\t)[ \t]+/, (blanks) =>
        "\u00a0".repeat(blanks.replaceAll("\t", "    ").length),
      )
      .replace(/^( {0,3})(?=(?:-+|=+)$)/, all[place - 1]?.trim() ? "$1\\" : "$1")
      .replace(/^ {0,3}(~{3,}|`{3,})/, (marks) => marks.replace(/[~`]/g, "\\$&"))
      .replace(/<(?=[a-z/!?])(?!https?:)/gi, "\\<")
      .replace(/\[(?=[^[\]]*\](?!:\s*<?https?:|\(<?https?:)[:(])/g, "\\["),
  );
  return lines.map((line, place) => (line && lines[place + 1] ? `${line}  ` : line)).join("\n");
}
