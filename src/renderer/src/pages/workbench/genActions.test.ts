import { expect, test } from "vitest";
import type { Chapter, Project, ProjectKind } from "../../../../shared/types/project.ts";
import { groupsFor, requestFor, whatIsMissing } from "./genActions.ts";

const chapter = { id: "c2", scenes: [] as unknown[] } as Chapter;
const project = {
  id: "p",
  volumes: [
    { id: "v1", chapters: [] as Chapter[] },
    { id: "v2", chapters: [chapter] },
  ],
} as Project;
const actionsOf = (kind: ProjectKind) => groupsFor(kind).flatMap(({ actions }) => actions);

test("each action works on its own record, and the model travels along", () => {
  const targets = actionsOf("comic_drama").map((action) => {
    const { targetId, model } = requestFor(action, project, chapter, "m");
    expect(model).toBe("m");
    return `${action.kind} ${targetId}`;
  });
  expect(targets).toEqual([
    "outline v1",
    "characters v1",
    "worldbook v1",
    "volume-outline v2",
    "chapter-draft c2",
    "summary c2",
    "episode-scenes c2",
    "scene-shots c2",
    "chapter-review c2",
  ]);
  const [outline] = actionsOf("novel");
  expect(outline && requestFor(outline, { ...project, volumes: [] }, null, null)).toEqual({
    kind: "outline",
    projectId: "p",
  });
});

test("a novel has no visual actions; shots need scenes, the rest a chapter", () => {
  expect(groupsFor("novel").map(({ id, actions }) => [id, actions.length])).toEqual([
    ["text", 6],
    ["review", 1],
  ]);
  const blocked = (open: Chapter | null) =>
    actionsOf("short_drama")
      .filter((action) => whatIsMissing(action, open))
      .map(({ kind }) => kind);
  expect(blocked(null)).toHaveLength(6);
  expect(blocked(chapter)).toEqual(["scene-shots"]);
  expect(blocked({ ...chapter, scenes: [{}] } as Chapter)).toEqual([]);
});
