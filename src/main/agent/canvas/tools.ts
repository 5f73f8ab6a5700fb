import { TOLD_TEXT_LIMIT } from "../../../shared/canvas/limits.ts";
import { FREE_NODE_TYPES } from "../../../shared/canvas/nodeTypes.ts";
import type { CanvasOpName } from "../../../shared/types/canvas.ts";

interface Property {
  type: "string" | "number" | "boolean";
  enum?: readonly string[];
  description?: string;
}

function tool(
  name: CanvasOpName,
  description: string,
  properties: Record<string, Property>,
  required?: string[],
) {
  const parameters = { type: "object", properties, ...(required && { required }) };
  return { type: "function", function: { name, description, parameters } };
}

const propertyOf =
  (type: Property["type"]) =>
  (description?: string): Property => ({ type, ...(description && { description }) });
const string = propertyOf("string");
const number = propertyOf("number");

/** The canvas operations as functions that a model can call. */
export const CANVAS_TOOL_DEFS = [
  tool(
    "create_node",
    `在画布上新建一个自由创作节点。type 只能是 ${FREE_NODE_TYPES.join("/")}。x/y 为世界坐标（像素），省略时自动避让放置。content 为正文/脚本/分镜画面描述/生成提示词。`,
    {
      type: { type: "string", enum: FREE_NODE_TYPES, description: "节点类型" },
      title: string("节点标题（必填，≤60 字）"),
      content: string(`正文/脚本/画面描述/生成提示词（≤${TOLD_TEXT_LIMIT} 字）`),
      x: number("世界坐标 X"),
      y: number("世界坐标 Y"),
      model: string("生成模型（可选）"),
      url: string("媒体/资源链接（可选）"),
    },
    ["type", "title"],
  ),
  tool(
    "update_node",
    "修改已有自由节点的标题 / 正文 / 链接 / 备注（结构节点只允许折叠）。",
    {
      nodeId: string("目标节点 id"),
      title: string(),
      content: string(),
      url: string(),
      note: string(),
      collapsed: { type: "boolean", description: "折叠/展开" },
    },
    ["nodeId"],
  ),
  tool(
    "move_node",
    "把一个节点移动到新的世界坐标（像素）。",
    { nodeId: string("目标节点 id"), x: number(), y: number() },
    ["nodeId", "x", "y"],
  ),
  tool("delete_node", "删除一个自由节点（结构节点不可删除）。", { nodeId: string() }, ["nodeId"]),
  tool(
    "add_edge",
    "在两个节点之间添加一条连线。",
    { from: string("起点节点 id"), to: string("终点节点 id"), label: string("连线标签（可选）") },
    ["from", "to"],
  ),
  tool("delete_edge", "删除两个节点之间的连线（可用 from/to 或 edgeId 指定）。", {
    from: string(),
    to: string(),
    edgeId: string(),
  }),
];
