import { expect, test } from "vitest";
import { RUN_TARGETS } from "../../../shared/runTargets.ts";
import type { PipelineKind } from "../../../shared/types/pipeline.ts";
import type { ProjectKind } from "../../../shared/types/project.ts";
import { reload, startTestBed, storeProject } from "../testBed.ts";

const KINDS = Object.keys(RUN_TARGETS) as PipelineKind[];
const DRAMA_ONLY: PipelineKind[] = ["episode-scenes", "scene-shots"];

test.each<[ProjectKind, PipelineKind[]]>([
  ["novel", KINDS.filter((kind) => !DRAMA_ONLY.includes(kind))],
  ["short_drama", KINDS],
  ["comic_drama", KINDS],
])("a %s is written in all its steps", async (genre, kinds) => {
  const { run, asked } = await startTestBed();
  const project = await storeProject(genre);
  for (const kind of kinds) {
    const volume = reload(project).volumes[0];
    const targetId = kind === "volume-outline" ? volume?.id : volume?.chapters[0]?.id;
    // The canned model knows most prompts by themselves; this names the reply that it gives.
    const instruction = `SMOKE_KIND=${kind}`;
    const { result } = await run({ kind, projectId: project.id, targetId, instruction });
    expect(result).toMatchObject({ kind, ok: true });
  }

  const { volumes, characters, worldbook, continuity, artifacts } = reload(project);
  expect([volumes, characters, worldbook, continuity].map((list) => list.length)).toEqual([
    2, 2, 2, 2,
  ]);
  expect(volumes[0]?.chapters[0]).toMatchObject({
    status: "reviewed",
    wordCount: 155,
    summary: expect.stringContaining("苏尘"),
    review: { score: 82 },
  });
  expect(volumes[0]?.chapters[0]?.shots).toHaveLength(genre === "novel" ? 0 : 3);
  expect(artifacts).toHaveLength(asked.length);
});
