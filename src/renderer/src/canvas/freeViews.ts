import { CANVAS_TYPE_TEXT } from "../../../shared/canvas/nodeTypes.ts";
import { countNonBlank, cutText } from "../../../shared/text.ts";
import type { CanvasFreeType, CanvasNodeData } from "../../../shared/types/canvas.ts";
import { CAMERA_MOVE_TEXT, SHOT_SIZE_TEXT } from "../stores/projects/projectLabels.ts";
import { STATE_TONE } from "../widgets/stateTone.ts";
import { labelOf, toneOf } from "../widgets/tone.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import { shortenUrl } from "./freeNodes.ts";
import { MEDIA_STATUS_TEXT } from "./mediaNodes.ts";
import { parseStoryboardContent } from "./storyboard.ts";
import type { CardView, FreeView } from "./viewTypes.ts";

/** What differs from type to type. */
type ShownFields = Pick<CardView, "subtitle" | "badge" | "meta" | "prompt">;

/** The expanded card of a free node. */
export function freeView(
  id: string,
  type: CanvasFreeType,
  refId: string,
  data: CanvasNodeData,
): FreeView {
  return {
    id,
    type,
    refId,
    title: data.title?.trim() || CANVAS_TYPE_TEXT[type],
    body: contentOf(data),
    ...VIEW_FIELDS[type](data),
    collapsed: false,
    width: NODE_WIDTH[type],
    height: NODE_HEIGHT[type],
    data,
    free: true,
  };
}

const VIEW_FIELDS: Record<CanvasFreeType, (data: CanvasNodeData) => ShownFields> = {
  text: (data) => ({
    subtitle: modelLine(data),
    badge: { text: CANVAS_TYPE_TEXT.text, tone: "primary" },
    meta: [{ label: "字数", value: String(countNonBlank(contentOf(data))) }],
  }),
  script: (data) => {
    const lines = contentOf(data)
      .split("\n")
      .filter((line) => line.trim());
    return {
      subtitle: lines[0] ? cutText(lines[0].trim(), 60) : modelLine(data),
      badge: { text: CANVAS_TYPE_TEXT.script, tone: "warning" },
      meta: [{ label: "行", value: String(lines.length) }],
    };
  },
  storyboard: (data) => {
    const { shotSize, cameraMovement, description } = parseStoryboardContent(contentOf(data));
    const size = labelOf(SHOT_SIZE_TEXT, shotSize);
    const movement = labelOf(CAMERA_MOVE_TEXT, cameraMovement);
    return {
      subtitle: `${size} · ${movement}`,
      badge: { text: size, tone: "accent" },
      meta: [{ label: "运镜", value: movement }],
      prompt: description,
    };
  },
  image: mediaFields,
  video: mediaFields,
  audio: mediaFields,
  resource: ({ url }) => ({
    subtitle: url ? shortenUrl(url) : undefined,
    badge: { text: CANVAS_TYPE_TEXT.resource, tone: "neutral" },
    meta: [{ label: "链接", value: url ? "已填写" : "未填写" }],
  }),
};

function mediaFields(data: CanvasNodeData): ShownFields {
  const { status = "idle", model, priceText } = data;
  const statusText = labelOf(MEDIA_STATUS_TEXT, status);
  return {
    subtitle: modelLine(data),
    badge: { text: statusText, tone: toneOf(STATE_TONE, status) },
    meta: [
      ...(model ? [{ label: "模型", value: model }] : []),
      ...(priceText ? [{ label: "价格", value: priceText }] : []),
      { label: "状态", value: statusText },
    ],
    prompt: contentOf(data),
  };
}

function contentOf({ content = "" }: CanvasNodeData): string {
  return content.trim();
}

function modelLine({ model = "", priceText = "" }: CanvasNodeData): string | undefined {
  // "以网关计费为准" is none, and older cards have it for models that the gateway doesn't bill.
  const price = /\d/.test(priceText) ? priceText.trim() : "";
  return [model.trim(), price].filter(Boolean).join(" · ") || undefined;
}
