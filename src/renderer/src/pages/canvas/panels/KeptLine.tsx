import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import { clipLine } from "../../../../../shared/text.ts";
import type { CanvasNode, KeptCard } from "../../../../../shared/types/canvas.ts";
import { shortenUrl } from "../../../canvas/freeNodes.ts";
import { countWith } from "../../../canvas/keptCards.ts";
import { parseStoryboardContent } from "../../../canvas/storyboard.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { WayBackLine } from "../../../widgets/WayBackLine.tsx";

/** Offers a card that is gone, or what else there is to stand on one, with all that went at once. */
export function KeptLine({ kept }: { kept: KeptCard }) {
  const { id, node, isWaiting } = kept;
  const isThere = useCanvas(({ nodes }) => nodes.some((other) => other.id === node.id));
  const count = useCanvas((canvas) => countWith(canvas.kept, kept));
  const { takeKept, dropKept } = useCanvas.getState();
  const beginning = beginningOf(node);
  const all = count > 1 ? ` ${count} 张` : "";
  return (
    <WayBackLine
      action={isThere && isWaiting ? "换成新稿" : undefined}
      onTakeBack={() => takeKept(id)}
      onDismiss={() => dropKept(id)}
    >
      {isThere || all
        ? `${isWaiting ? "助手的新稿" : "换下的"}${all}：${beginning}`
        : `已删除「${titleOf(node)}」${beginning}`}
    </WayBackLine>
  );
}

function titleOf({ type, data }: CanvasNode): string {
  return data?.title?.trim() || CANVAS_TYPE_TEXT[type];
}

const SHOWN_LENGTH = 16;

function beginningOf({
  type,
  data: { content = "", note = "", url = "" } = {},
}: CanvasNode): string {
  const own = type === "storyboard" ? parseStoryboardContent(content).description : content;
  return clipLine(own.trim() || note.trim() || shortenUrl(url), SHOWN_LENGTH);
}
