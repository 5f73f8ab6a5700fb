import type { ExportFormat, Project } from "../../../../shared/types/project.ts";
import { downloadBlob } from "../../browser/download.ts";

/** The browser asks nobody where the file goes; the answer says what it is called. */
export function exportProject(project: Project, format: ExportFormat): { path: string } {
  const type = format === "json" ? "application/json" : "text/plain;charset=utf-8";
  const file = new Blob([exportText(project, format)], { type });
  const fileName = downloadBlob(file, project.title, `.${format}`);
  return { path: `(浏览器演示 · 已下载 ${fileName})` };
}

function exportText(project: Project, format: ExportFormat): string {
  if (format === "json") return JSON.stringify(project, null, 2);
  const markdown = markdownOf(project);
  return format === "txt" ? markdown.replace(/[#>]/g, "") : markdown;
}

function markdownOf({ title, premise, volumes }: Project): string {
  const blocks = [
    `# ${title}`,
    `> ${premise}`,
    ...volumes.flatMap((volume) => [
      `## ${volume.title}`,
      ...volume.chapters.flatMap((chapter) => [
        `### ${chapter.title}（${chapter.status}）`,
        chapter.content || "（未生成正文）",
      ]),
    ]),
  ];
  return blocks.map((block) => `${block}\n\n`).join("");
}
