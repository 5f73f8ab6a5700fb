import type { KeyboardEvent } from "react";
import { byWork } from "../../stores/projects/byWork.ts";
import { useDirector } from "./useDirector.ts";

/** Takes one step back; false when nothing is left of it. */
type TakeBack = () => boolean;

/** What Ctrl+Z takes back, by work, the newest last. */
const useSteps = byWork<readonly TakeBack[]>();

/** Milliseconds without a change that end a gesture. A drag and the sliders' have their own end. */
const GESTURE_LASTS = {
  drag: Infinity,
  fov: Infinity,
  duration: Infinity,
  wheel: 500,
  label: 1000,
};

export type Gesture = keyof typeof GESTURE_LASTS;

/** The one that made the last step, while it may go on. */
let gesture: { name: Gesture; selectedId: string | null; until: number } | null = null;

/** Whatever changes next is a step of its own. */
export function endGesture(): void {
  gesture = null;
}

/** For sliders. */
export const stepByPress = {
  onPointerDown: endGesture,
  onKeyDown: ({ repeat }: KeyboardEvent) => {
    if (!repeat) endGesture();
  },
};

/** Comes before the change. All that a gesture changes is one step. */
export function keepStep(takeBack: TakeBack, by?: Gesture): void {
  const { projectId, selectedId } = useDirector.getState();
  if (!projectId) return;
  const now = performance.now();
  const goesOn =
    by && gesture?.name === by && gesture.selectedId === selectedId && now < gesture.until;
  gesture = by ? { name: by, selectedId, until: now + GESTURE_LASTS[by] } : null;
  if (goesOn) return;
  useSteps.setState(({ [projectId]: steps = [] }) => ({ [projectId]: [...steps, takeBack] }));
}

export function takeStepBack(): void {
  const { projectId } = useDirector.getState();
  if (!projectId) return;
  const steps = [...(useSteps.getState()[projectId] ?? [])];
  while (steps.length > 0 && !steps.pop()?.());
  useSteps.setState({ [projectId]: steps });
  endGesture();
}
