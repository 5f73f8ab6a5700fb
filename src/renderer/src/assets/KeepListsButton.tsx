import type { Chapter } from "../../../shared/types/project.ts";
import { keepLists } from "../stores/projects/keptLists.ts";
import { useOneChange } from "../stores/ui/useOneChange.ts";
import { Button } from "../widgets/Button.tsx";

/** Stands wherever a page tells that scenes and shots are of an older script: not every correction changes them. */
export function KeepListsButton({
  projectId,
  chapters,
}: {
  projectId: string;
  /** As the creator sees them. */
  chapters: readonly Chapter[];
}) {
  const change = useOneChange();
  return (
    <Button size="sm" onClick={() => change(() => keepLists(projectId, chapters))}>
      不用重做
    </Button>
  );
}
