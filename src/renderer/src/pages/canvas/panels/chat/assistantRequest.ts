import type {
  CanvasChatRequest,
  CanvasChatTurn,
  CanvasNodeData,
  CanvasOutline,
  CanvasOutlineNode,
} from "../../../../../../shared/types/canvas.ts";
import { visibleEdgesOf } from "../../../../canvas/links.ts";
import type { useCanvas } from "../../../../canvas/useCanvas.ts";
import { stillOffered } from "../../../../pickers/modelGroups.ts";
import { useModels } from "../../../../stores/models/models.ts";
import { useSettings } from "../../../../stores/settings/settings.ts";
import { type ToldText, toldTexts } from "./toldTexts.ts";

type Canvas = ReturnType<typeof useCanvas.getState>;

const HISTORY_LIMIT = 8;

interface Turn extends CanvasChatTurn {
  error?: boolean;
}

/** What the assistant is asked. `turns` are those before the message. */
export function assistantRequest(
  projectId: string,
  message: string,
  turns: readonly Turn[],
  canvas: Canvas,
): CanvasChatRequest {
  // A wish that failed or was cancelled isn't sent again with the next one.
  const isAnswer = (turn?: Turn) => turn?.role === "assistant" && !turn.error;
  const history = turns
    .filter((turn, place) => isAnswer(turn) || (turn.role === "user" && isAnswer(turns[place + 1])))
    .slice(-HISTORY_LIMIT)
    .map(({ role, content }) => ({ role, content }));
  const { settings } = useSettings.getState();
  const model = stillOffered(canvas.chatModel, settings, useModels.getState().catalog);
  return {
    projectId,
    message,
    canvas: outlineOf(canvas, toldTexts(canvas, message, history)),
    ...(history.length > 0 && { history }),
    ...(model && { model }),
  };
}

/** Only what the assistant reads: a long work's whole canvas takes megabytes. */
function outlineOf(canvas: Canvas, texts: ReadonlyMap<string, ToldText>): CanvasOutline {
  const titles = new Map(canvas.structuralViews.map(({ id, title }) => [id, title]));
  return {
    nodes: canvas.nodes.map(({ id, type, x, y, data = { title: titles.get(id) } }) => ({
      id,
      type,
      x,
      y,
      data: outlineData(data),
      ...(id === canvas.selectedId && { isSelected: true }),
      ...texts.get(id),
    })),
    edges: visibleEdgesOf(canvas).map(() => 0),
    viewport: canvas.viewport,
  };
}

function outlineData({ title, model, url, status }: CanvasNodeData): CanvasOutlineNode["data"] {
  // It only counts that there is an address, and one may hold a whole picture.
  return { title, model, status, ...(url && { url: url.slice(0, 100) }) };
}

/** Ids of the cards whose text the request holds whole. */
export function readWith({ canvas }: CanvasChatRequest): Set<string> {
  const isWhole = ({ text, isCutOff }: CanvasOutlineNode) => text !== undefined && !isCutOff;
  return new Set(canvas.nodes.filter(isWhole).map(({ id }) => id));
}
