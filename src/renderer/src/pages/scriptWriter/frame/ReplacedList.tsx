import { useOneChange } from "../../../stores/ui/useOneChange.ts";
import { WayBackLine } from "../../../widgets/WayBackLine.tsx";
import {
  dropReplacedList,
  type ListPlace,
  takeListBack,
  useReplacedLength,
} from "../replacedLists.ts";

/** Offers the scenes or the shots that a run made anew. */
export function ReplacedList(place: ListPlace) {
  const length = useReplacedLength(place);
  const change = useOneChange();
  if (length === 0) return null;
  return (
    <WayBackLine
      onTakeBack={() => change(() => takeListBack(place))}
      onDismiss={() => dropReplacedList(place)}
    >
      {place.name === "scenes"
        ? `本集重新拆过场，换下的 ${length} 场还留着。`
        : `本集换过分镜，换下的 ${length} 个镜头还留着。`}
    </WayBackLine>
  );
}
