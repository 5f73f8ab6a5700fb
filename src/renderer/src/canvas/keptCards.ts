import { isFreeNodeType } from "../../../shared/canvas/nodeTypes.ts";
import { fingerprint } from "../../../shared/fingerprint.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import type { CanvasEdge, CanvasNode, KeptCard } from "../../../shared/types/canvas.ts";
import type { CanvasContent } from "./document.ts";
import { defaultTitle, writtenContent } from "./freeNodes.ts";
import { hasEdge } from "./links.ts";
import { rebuildViews } from "./views.ts";

// Every change of the canvas passes here: the texts and cards that it takes away are kept with the
// canvas until the creator has them back or gives them up.

const KEPT_AT_MOST = 5;

const TEXTS = ["title", "content", "url", "note"] as const;
export type CardText = (typeof TEXTS)[number];

/** The card's texts that are others by now, as far as there were any. */
export function changedTexts(before: CanvasNode, now: CanvasNode | undefined): CardText[] {
  return TEXTS.filter(
    (name) => before.data?.[name]?.trim() && before.data[name] !== now?.data?.[name],
  );
}

/** The card with these of its texts alone, and whose they are. */
function withTexts(node: CanvasNode, names: readonly CardText[]): CanvasNode {
  const { generated, urlFromModel = false, ...data } = node.data ?? {};
  return {
    ...node,
    data: {
      ...Object.fromEntries(names.map((name) => [name, data[name]])),
      ...(names.includes("content") && { generated }),
      ...(names.includes("url") && { urlFromModel }),
    },
  };
}

/** More than what every new card of its type has. */
function holdsWork(node: CanvasNode): boolean {
  const { type, data = {} } = node;
  const isNamed =
    data.title?.trim() && isFreeNodeType(type) && !data.title.startsWith(defaultTitle(type));
  return Boolean(isNamed || writtenContent(node) || data.url?.trim() || data.note?.trim());
}

/** The card with these of its texts alone; null when that is a name at the most. */
function textsOf(node: CanvasNode, names: readonly CardText[]): CanvasNode | null {
  const others = names.filter((name) => name !== "title");
  return holdsWork(withTexts(node, others)) ? withTexts(node, names) : null;
}

/** What of the card the canvas lacks now; null when that is nothing worth keeping. */
function lostOf(node: CanvasNode, now: CanvasNode | undefined): CanvasNode | null {
  if (now) return textsOf(node, changedTexts(node, now));
  return holdsWork(node) ? node : null;
}

function keep(node: CanvasNode, links: CanvasEdge[] = []): KeptCard {
  return { id: randomCharacters(10), node, links };
}

/** A text that the assistant wrote for a card while the creator typed in it: it waits beside theirs. */
export function waitingTexts(node: CanvasNode, names: readonly CardText[]): KeptCard[] {
  const waiting = textsOf(node, names);
  return waiting ? [{ ...keep(waiting), isWaiting: true }] : [];
}

type Keeping = Pick<CanvasContent, "nodes" | "extraEdges" | "kept">;

/** What is kept once these are the canvas's nodes. What stands there again is kept no longer. */
export function keptAfter(
  { nodes: before, extraEdges, kept }: Keeping,
  nodes: readonly CanvasNode[],
): readonly KeptCard[] {
  const isWritten = ({ id, data }: CanvasNode, place: number) =>
    nodes[place]?.id !== id || nodes[place].data !== data;
  const written = before.filter(isWritten);
  // Of thousands of cards a change mostly leaves all as they are.
  const now = new Map(written.length > 0 ? nodes.map((node) => [node.id, node]) : []);
  const taken = written.flatMap((node) => {
    const lost = isFreeNodeType(node.type) && lostOf(node, now.get(node.id));
    const isOfNode = ({ from, to }: CanvasEdge) => from === node.id || to === node.id;
    return lost ? [keep(lost, now.has(node.id) ? [] : extraEdges.filter(isOfNode))] : [];
  });
  const still = kept.filter(({ node }) => {
    const own = nodes.find(({ id }) => id === node.id);
    return lostOf(node, own);
  });
  const isSame = taken.length === 0 && still.length === kept.length;
  return withinLimit(isSame ? kept : [...still, ...taken]);
}

/** A model's texts go first, then older ones of a card that has newer ones, then the oldest. */
function withinLimit(kept: readonly KeptCard[]): readonly KeptCard[] {
  if (kept.length <= KEPT_AT_MOST) return kept;
  const hasNewer = ({ node }: KeptCard, place: number) =>
    kept.some((other, otherPlace) => otherPlace > place && other.node.id === node.id);
  const first = kept.find(isGenerated) ?? kept.find(hasNewer) ?? kept[0];
  return withinLimit(kept.filter((each) => each !== first));
}

/** A model wrote all of it, and nobody has changed it. */
export function isGenerated({ node: { data = {} }, isWaiting }: KeptCard): boolean {
  const { content, generated, url, urlFromModel, note } = data;
  const isOwn = (content && generated !== fingerprint(content)) || (url && !urlFromModel) || note;
  return !isOwn && !isWaiting;
}

/** Puts a kept card back, or kept texts on their card; those that they replace are kept in turn. */
export function takeKept(canvas: CanvasContent, keptId: string): Partial<CanvasContent> | null {
  const wanted = canvas.kept.find(({ id }) => id === keptId);
  if (!wanted) return null;
  const { node, links } = wanted;
  const place = canvas.nodes.findIndex(({ id }) => id === node.id);
  const now = canvas.nodes[place];
  const nodes = now
    ? canvas.nodes.with(place, { ...now, data: { ...now.data, ...node.data } })
    : [...canvas.nodes, node];
  const isThere = (id: string) => nodes.some((node) => node.id === id);
  const back = links.filter(
    ({ id, from, to }) => isThere(from) && isThere(to) && !hasEdge(canvas.extraEdges, id),
  );
  return {
    nodes,
    extraEdges: [...canvas.extraEdges, ...back],
    views: rebuildViews(canvas.structuralViews, nodes, canvas.collapsed),
  };
}

/** With a deleted card go its earlier texts. */
export function dropKept({ nodes, kept }: Keeping, keptId: string): Pick<CanvasContent, "kept"> {
  const nodeId = kept.find(({ id }) => id === keptId)?.node.id;
  const isThere = nodes.some(({ id }) => id === nodeId);
  return { kept: kept.filter(({ id, node }) => (isThere ? id !== keptId : node.id !== nodeId)) };
}
