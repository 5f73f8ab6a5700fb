import { create } from "zustand";
import type { PipelineRequest } from "../../../../shared/types/pipeline.ts";
import { useProjects } from "../projects/projects.ts";
import type { RunQuestion } from "../projects/replanQuestion.ts";
import { replacedByRun } from "./replacedByRun.ts";

type Answer = RunQuestion["agreed"] | null;

/** What the creator is being asked. */
export const useRunQuestion = create<{
  asked: (RunQuestion & { answer: (answer: Answer) => void }) | null;
}>(() => ({ asked: null }));

/** The request as the creator agrees to it; null when what it takes the place of shall stay. */
export async function askToRun(request: PipelineRequest): Promise<PipelineRequest | null> {
  const { kind, projectId, overwrite, resume } = request;
  const questionFor = replacedByRun[kind];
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
