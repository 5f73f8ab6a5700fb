interface Node {
  type: string;
  tagName?: string;
  properties?: Record<string, unknown>;
}

/** Marks the first block as the rest of the one before, for `MarkdownPart.goesOn`. */
export function goingOn(number: number | undefined, className = "goesOn") {
  if (number === undefined) return [];
  return [
    () => (tree: { children: Node[] }) => {
      const block = tree.children.find(({ type }) => type === "element");
      if (!block) return;
      const start = block.tagName === "ol" ? { start: number } : {};
      block.properties = { ...block.properties, ...start, className };
    },
  ];
}
