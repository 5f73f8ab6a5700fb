import type {
  CanvasChatRequest,
  CanvasChatTurn,
  CanvasNodeData,
  CanvasOutline,
  CanvasOutlineNode,
} from "../../../../../../shared/types/canvas.ts";
import { visibleEdgesOf } from "../../../../canvas/links.ts";
import type { useCanvas } from "../../../../canvas/useCanvas.ts";

type Canvas = ReturnType<typeof useCanvas.getState>;

const HISTORY_LIMIT = 8;

/** What the assistant is asked. `turns` are those before the message. */
export function assistantRequest(
  projectId: string,
  message: string,
  turns: readonly (CanvasChatTurn & { error?: boolean })[],
  canvas: Canvas,
): CanvasChatRequest {
  const history = turns
    .filter(({ error }) => !error)
    .slice(-HISTORY_LIMIT)
    .map(({ role, content }) => ({ role, content }));
  return {
    projectId,
    message,
    canvas: outlineOf(canvas),
    ...(history.length > 0 && { history }),
    ...(canvas.chatModel && { model: canvas.chatModel }),
  };
}

/** Only what the assistant reads: a long work's whole canvas takes megabytes. */
function outlineOf(canvas: Canvas): CanvasOutline {
  const titles = new Map(canvas.structuralViews.map(({ id, title }) => [id, title]));
  return {
    nodes: canvas.nodes.map(({ id, type, x, y, data = { title: titles.get(id) } }) => ({
      id,
      type,
      x,
      y,
      data: outlineData(data),
    })),
    edges: visibleEdgesOf(canvas).map(() => 0),
    viewport: canvas.viewport,
  };
}

function outlineData({ title, model, url, status }: CanvasNodeData): CanvasOutlineNode["data"] {
  // It only counts that there is an address, and one may hold a whole picture.
  return { title, model, status, ...(url && { url: url.slice(0, 100) }) };
}
