import { withoutDressing } from "../../../shared/withoutDressing.ts";
import { leaveArtifact } from "../artifacts.ts";
import { sendAsking } from "../askingStep.ts";
import { callLlm, shortfallOf } from "../modelCall.ts";
import { buildPrompt } from "../prompts/dispatcher.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";

/** Free text on the creator's idea; changes nothing in the project. */
export const runIdeaExpand: RunFunction = async (req, project, send, signal) => {
  send("planning", 10, "灵感扩写准备");
  const prompt = buildPrompt({ kind: "idea-expand", project, instruction: req.instruction });
  const onText = sendAsking(send, {
    stage: "generating",
    at: 25,
    until: 68,
    label: "正在扩写灵感",
  });
  const answer = await callLlm(prompt, { signal, onText });
  await leaveArtifact(project.id, {
    ...answer.trace,
    kind: "chat",
    refId: project.id,
    meta: { pipeline: "idea-expand" },
  });
  return ok(req.kind, withoutDressing(answer.text), `灵感扩写完成（未修改项目数据）。`, {
    shortfall: shortfallOf(answer),
  });
};
