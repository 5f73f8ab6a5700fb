import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { newestFirst } from "../../../../shared/newestFirst.ts";
import type { ProjectBrief, ProjectKind } from "../../../../shared/types/project.ts";
import type { SelectOption } from "../../widgets/Select.tsx";

const KIND_ORDER: Record<ProjectKind, number> = { short_drama: 0, comic_drama: 1, novel: 2 };

/** The works as the drama studios list them: short dramas, comic dramas, the rest; newest first. */
export function sortStudioBriefs(briefs: readonly ProjectBrief[]): ProjectBrief[] {
  const place = ({ kind }: ProjectBrief) => KIND_ORDER[kind] ?? KIND_ORDER.novel;
  return briefs.toSorted((a, b) => {
    return place(a) - place(b) || newestFirst(a, b);
  });
}

/** A work in the choice of a drama studio. */
export function studioOption({ id, kind, title }: ProjectBrief): SelectOption<string> {
  return { value: id, label: `${PROJECT_KIND_META[kind]?.label ?? kind} · ${title}` };
}
