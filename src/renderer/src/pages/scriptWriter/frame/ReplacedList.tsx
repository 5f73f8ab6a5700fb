import { WayBackLine } from "../../../editor/KeptTextLine.tsx";
import {
  dropReplacedList,
  type ListPlace,
  takeListBack,
  useReplacedList,
} from "../replacedLists.ts";
import { useOneChange } from "./useOneChange.ts";

/** Offers the scenes or the shots that a run made anew. */
export function ReplacedList(place: ListPlace) {
  const list = useReplacedList(place);
  const change = useOneChange();
  if (!list) return null;
  return (
    <WayBackLine
      onTakeBack={() => change(() => takeListBack(place))}
      onDismiss={() => dropReplacedList(place)}
    >
      {place.name === "scenes"
        ? `本集重新拆过场，换下的 ${list.length} 场还留着。`
        : `本集换过分镜，换下的 ${list.length} 个镜头还留着。`}
    </WayBackLine>
  );
}
