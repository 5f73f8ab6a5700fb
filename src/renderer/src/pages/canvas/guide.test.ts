import { expect, test } from "vitest";
import type { CanvasNode, CanvasNodeType } from "../../../../shared/types/canvas.ts";
import type { ProjectKind } from "../../../../shared/types/project.ts";
import { guideFor } from "./guide.ts";
import { countNodes } from "./nodeCounts.ts";

test.each<[ProjectKind, CanvasNodeType[], string | undefined]>([
  ["novel", [], "画布还是空的"],
  ["novel", ["text"], "还没有章节结构"],
  ["novel", ["chapter"], undefined],
  ["short_drama", ["chapter"], "还没有场次结构"],
  ["comic_drama", ["chapter", "scene"], "场次已就绪，还缺镜头 / 分格"],
  ["comic_drama", ["chapter", "scene", "shot"], undefined],
])("a %s with %j is told: %s", (kind, types, title) => {
  const nodes = types.map((type): CanvasNode => ({ id: type, type, refId: "", x: 0, y: 0 }));
  expect(guideFor(kind, countNodes(nodes))?.title).toBe(title);
});
