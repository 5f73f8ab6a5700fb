import { api } from "../../../api/bridge.ts";
import { KeptTextLine } from "../../../editor/KeptTextLine.tsx";
import { useProjects } from "../../../stores/projects/projects.ts";
import { takeBackText } from "../../../stores/projects/putIntoChapter.ts";
import { useOneChange } from "../../../stores/ui/useOneChange.ts";
import type { WriterPanelProps } from "../writerPanel.ts";

/** Offers the text that another one took the place of in the chosen chapter. */
export function ReplacedText({ project, chapter }: WriterPanelProps) {
  const change = useOneChange();
  const kept = chapter?.keptTexts?.[0];
  if (!project || !chapter || !kept) return null;
  const place = { projectId: project.id, chapterId: chapter.id, keptId: kept.id };

  async function dismiss() {
    await api.projects.dropKeptText(place.projectId, place.chapterId, place.keptId);
    await useProjects.getState().loadDetail(place.projectId, true);
  }

  return (
    <KeptTextLine
      kept={kept}
      onTakeBack={() => change(() => takeBackText(place))}
      onDismiss={() => change(dismiss)}
    />
  );
}
