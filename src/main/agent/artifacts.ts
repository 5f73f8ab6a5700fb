import type { Artifact } from "../../shared/types/project.ts";
import { appendArtifact } from "../services/projects/projects.ts";
import type { ModelAnswer } from "./modelCall.ts";
import type { PromptPair } from "./prompts/dispatcher.ts";
import { uid } from "./records.ts";

export function promptDigest({ system, user }: PromptPair): string {
  return `# system\n${system}\n\n# user\n${user}`;
}

/** Keeps the trace of a model call. A lost trace never stops a run. */
export async function leaveArtifact(
  projectId: string,
  artifact: Omit<Artifact, "id" | "createdAt">,
): Promise<void> {
  const { kind, refId, prompt, providerId, model, content, meta } = artifact;
  try {
    await appendArtifact(projectId, {
      id: uid("art_"),
      kind,
      refId,
      prompt,
      providerId,
      model,
      createdAt: new Date().toISOString(),
      content,
      ...(meta ? { meta } : {}),
    });
  } catch (error) {
    console.error("[agent] 生成记录没有保存：", error);
  }
}

/** The traces of a run that asked the model several times for one thing. */
export async function leaveArtifacts(
  projectId: string,
  traces: readonly ModelAnswer["trace"][],
  about: Pick<Artifact, "kind" | "refId" | "meta">,
): Promise<void> {
  for (const trace of traces) await leaveArtifact(projectId, { ...trace, ...about });
}
