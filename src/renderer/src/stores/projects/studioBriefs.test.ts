import { expect, test } from "vitest";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import { sortStudioBriefs } from "./studioBriefs.ts";

test("short dramas come first, then comic dramas, each from the newest", () => {
  const brief = (id: string, kind: string, updatedAt: string) =>
    ({ id, kind, updatedAt }) as ProjectBrief;
  const briefs = [
    brief("novel", "novel", "2025-09-01"),
    brief("old comic", "comic_drama", "2025-01-01"),
    brief("new comic", "comic_drama", "2025-05-01"),
    brief("its twin", "comic_drama", "2025-05-01"),
    brief("short", "short_drama", "2024-01-01"),
    brief("unknown", "opera", "2025-10-01"),
  ];
  expect(sortStudioBriefs(briefs).map(({ id }) => id)).toEqual([
    "short",
    "new comic",
    "its twin",
    "old comic",
    "unknown",
    "novel",
  ]);
});
