import { TOLD_TEXT_LIMIT } from "../../../../shared/canvas/limits.ts";
import type { CanvasNode } from "../../../../shared/types/canvas.ts";
import { writtenContent } from "../freeNodes.ts";

const NAMED = 3;

/** What to do so that the assistant can rewrite the contents that it hadn't read; empty without any. */
export function unreadRefusal(nodes: readonly CanvasNode[]): string {
  const isLong = (node: CanvasNode) => writtenContent(node).length > TOLD_TEXT_LIMIT;
  const long = namesOf(nodes.filter(isLong));
  const others = namesOf(nodes.filter((node) => !isLong(node)));
  return [
    others && `没有改写${others}：助手还没有读到全文。请先选中要改写的卡片，再说一次。`,
    long && `没有改写${long}：正文超过 ${TOLD_TEXT_LIMIT} 字，助手读不全。请先分成几张卡片。`,
  ]
    .filter(Boolean)
    .join("\n");
}

function namesOf(nodes: readonly CanvasNode[]): string {
  const titles = [...new Set(nodes.map(({ id, data }) => `「${data?.title || id}」`))];
  const rest = titles.length > NAMED ? `等 ${titles.length} 张卡片` : "";
  return titles.slice(0, NAMED).join("") + rest;
}
