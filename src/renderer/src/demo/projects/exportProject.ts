import type { ExportFormat, Project } from "../../../../shared/types/project.ts";
import { downloadBlob } from "../../browser/download.ts";

const FORMATS: Record<ExportFormat, { type: string; write: (project: Project) => string }> = {
  md: { type: "text/plain;charset=utf-8", write: markdownOf },
  txt: {
    type: "text/plain;charset=utf-8",
    write: (project) => markdownOf(project).replace(/[#>]/g, ""),
  },
  json: { type: "application/json", write: (project) => JSON.stringify(project, null, 2) },
};

/** The browser asks nobody where the file goes; the answer says what it is called. */
export function exportProject(project: Project, format: ExportFormat): { path: string } {
  const { type, write } = FORMATS[format];
  const fileName = downloadBlob(new Blob([write(project)], { type }), project.title, `.${format}`);
  return { path: `(浏览器演示 · 已下载 ${fileName})` };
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
