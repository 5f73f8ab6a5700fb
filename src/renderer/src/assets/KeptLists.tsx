import { isSameList } from "../../../shared/keptLists.ts";
import type { Chapter } from "../../../shared/types/project.ts";
import { dropKeptLists, takeListsBack } from "../stores/projects/keptLists.ts";
import { useOneChange } from "../stores/ui/useOneChange.ts";
import { WayBackLine } from "../widgets/WayBackLine.tsx";

interface KeptListsProps {
  projectId: string;
  chapter: Chapter;
  /** What the page shows of the episode; without it both count. */
  shown?: "scenes" | "shots";
  className?: string;
}

/** Offers the scenes and shots that a run made anew, each time both as they belonged together. */
export function KeptLists({ projectId, chapter, shown, className }: KeptListsProps) {
  const change = useOneChange();
  const isSplitAnew = (scenes: Chapter["scenes"]) => !isSameList(scenes, chapter.scenes);
  const kept = chapter.keptLists?.find(
    ({ scenes, shots }) =>
      (shown !== "shots" && scenes.length > 0 && isSplitAnew(scenes)) ||
      (shown !== "scenes" && shots.length > 0),
  );
  if (!kept) return null;
  const { id: keptId, scenes, shots } = kept;
  const place = { projectId, chapterId: chapter.id };
  const withShots = shots.length > 0 ? `和 ${shots.length} 个镜头` : "";
  return (
    <WayBackLine
      className={className}
      onTakeBack={() => change(() => takeListsBack(place, keptId))}
      onDismiss={() => change(() => dropKeptLists(place, keptId))}
    >
      {isSplitAnew(scenes)
        ? `本集重新拆过场，换下的 ${scenes.length} 场${withShots}还留着。`
        : `本集换过分镜，换下的 ${shots.length} 个镜头还留着。`}
    </WayBackLine>
  );
}
