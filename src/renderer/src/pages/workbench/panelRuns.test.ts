import { expect, test } from "vitest";
import type { TrackedPipeline } from "../../stores/pipelines/pipelines.ts";
import { panelRuns } from "./panelRuns.ts";

const DONE = { done: true, stage: "done", result: { ok: true } };
const FAILED = { done: true, stage: "error", error: "本章还没有提纲" };

test("the panel shows this work's own runs, with the failures that weren't tried again", () => {
  const runs: Record<string, object> = {
    old: DONE,
    elsewhere: { projectId: "other" },
    fromChat: { projectId: "" },
    draft: { ...FAILED, kind: "chapter-draft" },
    review: { ...FAILED, kind: "chapter-review" },
    cancelled: { ...FAILED, kind: "summary", isCancelled: true },
    reviewAgain: { kind: "chapter-review" },
  };
  const running = Object.fromEntries(
    Object.entries(runs).map(([requestId, run]) => [
      requestId,
      { requestId, projectId: "p", ...run },
    ]),
  ) as unknown as Record<string, TrackedPipeline>;
  const shown = panelRuns(running, "p");
  const ids = Object.values(shown).map((group) => group.map(({ requestId }) => requestId));
  expect(ids).toEqual([["reviewAgain"], ["draft"], []]);
});
