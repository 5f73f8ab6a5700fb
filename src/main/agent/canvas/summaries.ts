import { namedIn } from "../../../shared/canvas/cardNames.ts";
import { CANVAS_TYPE_TEXT, isFreeNodeType, NODE_TYPES } from "../../../shared/canvas/nodeTypes.ts";
import { clipLine } from "../../../shared/text.ts";
import type {
  CanvasOutline,
  CanvasOutlineNode,
  CanvasStructuralType,
} from "../../../shared/types/canvas.ts";
import type { Project, ProjectKind } from "../../../shared/types/project.ts";
import { storyOf } from "../../../shared/work/storyOf.ts";
import { asText } from "../../base/asText.ts";

const SUMMARY_NODE_LIMIT = 80;
/** So many of them are for episodes, however much else there is. */
const EPISODE_LIMIT = 40;
/** The lowest first, all after the creator's own. */
const RANK: Record<CanvasStructuralType, number> = {
  character: 1,
  worldbook: 2,
  chapter: 3,
  scene: 4,
  shot: 5,
};
const CHARACTER_LIMIT = 12;
const TITLE_LENGTH = 60;
const PREMISE_LIMIT = 160;

const GENRE_LABEL: Partial<Record<ProjectKind, string>> = {
  novel: "长篇小说",
  comic_drama: "漫剧",
};

/**
 * How many nodes of each type there are, a line for each with its real id, and the texts that go along.
 */
export function summarizeCanvas({ nodes, edges }: CanvasOutline, message: string): string {
  if (nodes.length === 0) return "（画布当前没有节点）";
  const counts = NODE_TYPES.map(
    (type) => `${CANVAS_TYPE_TEXT[type]}×${nodes.filter((node) => node.type === type).length}`,
  );
  const listed = nodesToList(nodes, message);
  const rest = nodes.length - listed.length;
  return [
    `节点总数 ${nodes.length}：${counts.join(" ")}；连线 ${edges.length} 条`,
    ...listed.map(nodeLine),
    ...(rest > 0 ? [`- … 其余 ${rest} 个节点已省略`] : []),
    ...cardTexts(nodes),
  ].join("\n");
}

function cardTexts(nodes: readonly CanvasOutlineNode[]): string[] {
  const texts = nodes.flatMap((node) => {
    const part = node.isCutOff ? "，只有开头" : "";
    return node.text ? [`〔${node.id} | ${nodeTitle(node)}${part}〕`, node.text] : [];
  });
  return texts.length > 0 ? ["", "【卡片正文】", ...texts] : [];
}

/** Of a long work, which has thousands, those that the message is most likely about. */
function nodesToList(nodes: readonly CanvasOutlineNode[], message: string): CanvasOutlineNode[] {
  if (nodes.length <= SUMMARY_NODE_LIMIT) return [...nodes];
  const isNamed = namedIn(message);
  const rankOf = (node: CanvasOutlineNode) => {
    const title = asText(node.data?.title);
    if (node.isSelected) return -3;
    if (isNamed(title)) return -2;
    if (node.text) return -1;
    return isFreeNodeType(node.type) ? 0 : RANK[node.type];
  };
  const ranked = nodes
    .map((node) => ({ node, rank: rankOf(node) }))
    .sort((a, b) => a.rank - b.rank)
    .map(({ node }) => node);
  const episodes = ranked.filter(({ type }) => type === "chapter");
  const listed = new Set(episodes.slice(0, EPISODE_LIMIT));
  for (const node of ranked) if (listed.size < SUMMARY_NODE_LIMIT) listed.add(node);
  return ranked.filter((node) => listed.has(node));
}

function nodeLine(node: CanvasOutlineNode): string {
  const { id, type, x, y, data, volume, isSelected } = node;
  const extras = [
    volume,
    isSelected && "已选中",
    data?.model && `模型=${data.model}`,
    data?.url && "有链接",
    data?.status && data.status !== "idle" && `状态=${data.status}`,
  ].filter(Boolean);
  return [
    `- ${id}`,
    `${type}(${CANVAS_TYPE_TEXT[type] ?? type})`,
    nodeTitle(node),
    `x=${Math.round(x)} y=${Math.round(y)}`,
    ...(extras.length > 0 ? [extras.join(" ")] : []),
  ].join(" | ");
}

function nodeTitle({ id, data }: CanvasOutlineNode): string {
  return clipLine(asText(data?.title), TITLE_LENGTH) || id;
}

export function summarizeProject(project: Project | null): string {
  if (!project) return "（未读取到项目设定，按通用创作画布处理）";
  const { title, kind, volumes, characters } = project;
  const genre = GENRE_LABEL[kind] ?? "短剧";
  const chapters = volumes.reduce((sum, volume) => sum + volume.chapters.length, 0);
  const story = clipLine(storyOf(project), PREMISE_LIMIT);
  const names = characters.slice(0, CHARACTER_LIMIT).map(({ name }) => name);
  return [
    `作品：《${title}》（${genre}，${chapters} 章/集）`,
    story && `一句话故事：${story}`,
    names.join("、") && `主要角色：${names.join("、")}`,
  ]
    .filter(Boolean)
    .join("\n");
}
