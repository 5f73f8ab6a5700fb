import { create } from "zustand";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import { useProjects } from "../projects/projects.ts";
import type { RunQuestion } from "../projects/replanQuestion.ts";
import { replacedByRun } from "./replacedByRun.ts";

type Answer = RunQuestion["agreed"] | null;

const AGAIN = {
  title: "正在生成，再生成一次？",
  desc: "这一次做完后会从头再做一次，另外计费。",
  confirm: "再生成一次",
};

/** What the creator is being asked. */
export const useRunQuestion = create<{
  asked: (RunQuestion & { answer: (answer: Answer) => void }) | null;
}>(() => ({ asked: null }));

/**
 * The request as the creator agrees to it; null when what it takes the place of shall stay. `isAgain`: the
 * same is being made.
 */
export async function askToRun(
  request: PipelineRequest,
  isAgain: boolean,
): Promise<PipelineRequest | null> {
  const { kind, projectId, overwrite, resume } = request;
  const questionFor = replacedByRun[kind];
  if (isAgain) {
    const answer = await answerTo({ ...AGAIN, agreed: questionFor ? { overwrite: true } : {} });
    return answer && { ...request, resume: undefined, ...answer };
  }
  // A page with a notice of its own has asked already. What is tried again is asked anew.
  if (!questionFor || (overwrite && !resume)) return request;
  const project = await useProjects.getState().loadDetail(projectId, true);
  const question = project && questionFor(request, project);
  const answer = question ? await answerTo(question) : {};
  return answer && { ...request, overwrite: undefined, ...answer };
}

async function answerTo(question: RunQuestion): Promise<Answer> {
  const answer = await new Promise<Answer>((answer) =>
    useRunQuestion.setState({ asked: { ...question, answer } }),
  );
  useRunQuestion.setState({ asked: null });
  return answer;
}
