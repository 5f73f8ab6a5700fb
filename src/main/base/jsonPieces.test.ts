import { expect, test } from "vitest";
import type { Project } from "../../shared/types/project.ts";
import { newChapter } from "../../shared/work/newChapter.ts";
import { toJson } from "./files.ts";
import { jsonPieces } from "./jsonPieces.ts";

test("the pieces make the same text as the whole, when records are known from before too", () => {
  const chapters = [1, 2, 3].map((order) =>
    newChapter({ id: `${order}`, title: `第${order}章`, order }),
  );
  const long = {
    ...chapters[0],
    content: "夜色\n漫过“海面”。".repeat(40_000),
    beats: ["一", "二"],
  };
  const project = {
    id: "p",
    title: undefined,
    target: { volumes: 1, episodeMinutes: undefined },
    volumes: [{ id: "v", chapters: [long, ...chapters] }, { chapters: [] }, null],
    characters: [],
    worldbook: [{}, [], [[1]], "文", 1.5, undefined],
    canvas: { nodes: [{ id: "n", data: { params: {} } }], viewport: { x: -0, y: null } },
  } as unknown as Project;
  const pieces = [...jsonPieces(project)];
  expect(pieces.length).toBeGreaterThan(1);
  expect(Buffer.concat(pieces).toString()).toBe(toJson(project));

  const changed = { ...project, volumes: [...project.volumes].reverse() };
  expect(Buffer.concat([...jsonPieces(changed)]).toString()).toBe(toJson(changed));
});
