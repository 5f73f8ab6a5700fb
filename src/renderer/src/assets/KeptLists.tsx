import { ListPlus } from "lucide-react";
import type { PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, KeptLists as Kept } from "../../../shared/types/project.ts";
import { isSameList } from "../../../shared/work/keptLists.ts";
import { unfinishedRun } from "../../../shared/work/unfinishedRun.ts";
import { dropKeptLists, dropRest, takeListsBack } from "../stores/projects/keptLists.ts";
import { useOneChange } from "../stores/ui/useOneChange.ts";
import { Button } from "../widgets/Button.tsx";
import { WayBackLine } from "../widgets/WayBackLine.tsx";

interface KeptListsProps {
  projectId: string;
  chapter: Chapter;
  /** What the page shows of the episode; without it both count. */
  shown?: "scenes" | "shots";
  /** Starts the run that makes the rest of a list; missing while there is no need. */
  onGoOn?: (request: PipelineRequest) => unknown;
  className?: string;
}

const GO_ON = "接着生成";

/**
 * Offers the scenes and shots that aren't in the chapter, each time both as they belong together, and the
 * rest of a list that a run didn't finish.
 */
export function KeptLists({ projectId, chapter, shown, onGoOn, className }: KeptListsProps) {
  const change = useOneChange();
  const place = { projectId, chapterId: chapter.id };
  const isSplitAnew = (scenes: Chapter["scenes"]) => !isSameList(scenes, chapter.scenes);
  const kept = chapter.keptLists?.find(
    ({ scenes, shots }) =>
      (shown !== "shots" && scenes.length > 0 && isSplitAnew(scenes)) ||
      (shown !== "scenes" && shots.length > 0),
  );
  const unfinished =
    (shown !== "shots" && unfinishedRun(chapter, "episode-scenes")) ||
    (shown !== "scenes" && unfinishedRun(chapter, "scene-shots"));
  const goOn = unfinished && onGoOn && (() => onGoOn({ projectId, ...unfinished.request }));
  return (
    <>
      {goOn && unfinished.lists === chapter && (
        <WayBackLine
          className={className}
          action={GO_ON}
          icon={<ListPlus />}
          onTakeBack={goOn}
          onDismiss={() => change(() => dropRest(place, unfinished.request.kind))}
        >
          {unfinished.request.kind === "episode-scenes"
            ? `剧本还没有拆完，现有 ${chapter.scenes.length} 场。`
            : `分镜还没有写完，现有 ${chapter.shots.length} 个镜头。`}
        </WayBackLine>
      )}
      {kept && (
        <WayBackLine
          className={className}
          action={kept.isWaiting ? "换上" : "换回来"}
          more={
            goOn &&
            unfinished.lists === kept && (
              <Button size="sm" icon={<ListPlus />} onClick={goOn}>
                {GO_ON}
              </Button>
            )
          }
          onTakeBack={() => change(() => takeListsBack(place, kept.id))}
          onDismiss={() => change(() => dropKeptLists(place, kept.id))}
        >
          {textFor(kept, isSplitAnew(kept.scenes))}
        </WayBackLine>
      )}
    </>
  );
}

function textFor({ scenes, shots, isWaiting }: Kept, isSplitAnew: boolean): string {
  if (isWaiting) {
    return isSplitAnew
      ? `新的拆场没有做完，拆好的 ${scenes.length} 场先留在这里。`
      : `新的分镜没有写完，写好的 ${shots.length} 个镜头先留在这里。`;
  }
  const withShots = shots.length > 0 ? `和 ${shots.length} 个镜头` : "";
  return isSplitAnew
    ? `本集重新拆过场，换下的 ${scenes.length} 场${withShots}还留着。`
    : `本集换过分镜，换下的 ${shots.length} 个镜头还留着。`;
}
