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

/** One question at a time: a new one counts as a no to the one before it. */
function answerTo(question: RunQuestion): Promise<Answer> {
  useRunQuestion.getState().asked?.answer(null);
  return new Promise((resolve) => {
    const asked = {
      ...question,
      answer: (answer: Answer) => {
        if (useRunQuestion.getState().asked === asked) useRunQuestion.setState({ asked: null });
        resolve(answer);
      },
    };
    useRunQuestion.setState({ asked });
  });
}
