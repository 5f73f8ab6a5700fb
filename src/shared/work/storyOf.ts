import { linesOf } from "../text.ts";
import type { Project } from "../types/project.ts";
import { isScript, sceneHeadings } from "./sceneHeadings.ts";

/** The premise; of a script that came in as one, and stands in the episodes by now, only what precedes it. */
export function storyOf({ premise, volumes }: Pick<Project, "premise" | "volumes">): string {
  if (!isScript(premise)) return premise;
  const lines = linesOf(premise);
  const headings = sceneHeadings(lines);
  const script = volumes.flatMap(({ chapters }) => chapters.map(({ content }) => content)).join();
  const missing = headings.filter((place) => !script.includes(lines[place]?.trim() ?? ""));
  // A few may have been changed there.
  if (missing.length > headings.length / 10) return premise;
  return lines.slice(0, headings[0]).join("\n").trim();
}
