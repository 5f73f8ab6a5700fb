import { byWork } from "../../stores/projects/byWork.ts";
import { useDirector } from "./useDirector.ts";

/** Takes one step back; false when nothing is left of it. */
type TakeBack = () => boolean;

/** What Ctrl+Z takes back, by work, the newest last. */
const useSteps = byWork<readonly TakeBack[]>();

export function keepStep(takeBack: TakeBack): void {
  const { projectId } = useDirector.getState();
  if (!projectId) return;
  useSteps.setState(({ [projectId]: steps = [] }) => ({ [projectId]: [...steps, takeBack] }));
}

export function takeStepBack(): void {
  const { projectId } = useDirector.getState();
  if (!projectId) return;
  const steps = [...(useSteps.getState()[projectId] ?? [])];
  while (steps.length > 0 && !steps.pop()?.());
  useSteps.setState({ [projectId]: steps });
}
