import { expect, test } from "vitest";
import type { PipelineEvent, PipelineRequest } from "../../shared/types/pipeline.ts";
import { startTestBed } from "./testBed.ts";

test("a request that names no kind or project is refused", async () => {
  const { core } = await startTestBed();
  const cases: [request: unknown, reason: string][] = [
    [undefined, "需要 PipelineRequest 对象。"],
    ["outline", "需要 PipelineRequest 对象。"],
    [{}, "缺少 kind。"],
    [{ kind: 1, projectId: "p" }, "缺少 kind。"],
    [{ kind: "outline", projectId: "" }, "缺少 projectId。"],
  ];
  for (const [request, reason] of cases) {
    await expect(core.invoke("pipeline.run", request as PipelineRequest)).rejects.toThrow(
      `pipeline:run 参数错误：${reason}`,
    );
  }
});

test("a run answers with its id at once and tells the rest through its events", async () => {
  const { core } = await startTestBed();
  const ended = new Promise<PipelineEvent>((resolve) => {
    core.onPush((event, payload) => {
      if (event === "pipelineEvent" && (payload as PipelineEvent).result) {
        resolve(payload as PipelineEvent);
      }
    });
  });
  const { requestId } = await core.invoke("pipeline.run", { kind: "outline", projectId: "nobody" });
  expect(requestId).toMatch(/^[0-9a-f-]{36}$/);
  expect(await ended).toMatchObject({ requestId, sessionId: "", stage: "error" });
  expect(await core.invoke("pipeline.cancel", requestId)).toBe(false);
});
