import { useEffect } from "react";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import type { SelectOption } from "../../widgets/Select.tsx";
import { useProjects } from "./projects.ts";

/** The works that the novel tools write into, the one changed last first. */
export function useWritableWorks(): ProjectBrief[] {
  const { briefs, loadBriefs } = useProjects();
  useEffect(() => {
    void loadBriefs();
  }, [loadBriefs]);
  return briefs.filter(({ kind }) => kind === "novel" || kind === "short_drama");
}

export function workOption({ id, title, kind, chapterCount }: ProjectBrief): SelectOption<string> {
  const { label, unit } = PROJECT_KIND_META[kind];
  return { value: id, label: `${title}（${label} · ${chapterCount} ${unit}）` };
}
