import { isWebAddress } from "../../../shared/isWebAddress.ts";

interface Node {
  type: string;
  url?: string;
  children?: Node[];
  position?: { start: { offset?: number } };
}

/**
 * Shows as it was written what only looks like a link: "[林晚](怒)：你走", or "[林晚]: 你是谁？", which
 * would be the definition of one.
 */
export function onlyWebLinks(this: { parse: (text: string) => Node }) {
  return (tree: Node, file: { toString: () => string }) => {
    let text = file.toString();
    let shown = tree;
    // What was one link may hold others: "[林晚]: [冷笑](低声)你走".
    for (let places = falseLinks(tree); places.length > 0; places = falseLinks(shown)) {
      const pieces = places.map((start, place) => text.slice(start, places[place + 1]));
      text = [text.slice(0, places[0]), ...pieces].join("\\");
      shown = this.parse(text);
    }
    return shown;
  };
}

/** Where they begin, in order. */
function falseLinks({ type, url = "", children = [], position }: Node): number[] {
  const isFalse = (type === "link" || type === "definition") && !isWebAddress(url);
  const start = position?.start.offset;
  return [...(isFalse && start !== undefined ? [start] : []), ...children.flatMap(falseLinks)];
}
