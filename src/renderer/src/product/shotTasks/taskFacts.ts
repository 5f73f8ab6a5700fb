import type { DoubaoTaskPatch, DoubaoVideoTask } from "../../../../shared/types/doubao.ts";

/** The only tie between a task and the wizard that made it: "promo-3" is the promo wizard's shot 3. */
export type TaskPrefix = "promo-" | "selling-";

type Tasks = readonly DoubaoVideoTask[];

export const tasksOf = (tasks: Tasks, prefix: TaskPrefix) =>
  tasks.filter(({ nodeId }) => nodeId?.startsWith(prefix));

/** The newest task of a shot number, whichever storyboard it was made for. */
export const taskOfShot = (tasks: Tasks, prefix: TaskPrefix, shot: number) =>
  tasks.find(({ nodeId }) => nodeId === `${prefix}${shot}`);

/** The shot's number as digits, if the task names one. */
export function shotOfTask({ nodeId = "" }: DoubaoVideoTask, prefix: TaskPrefix): string {
  const rest = nodeId.slice(prefix.length);
  return nodeId.startsWith(prefix) && /^\d+$/.test(rest) ? rest : "";
}

/** What the creator tells of a finished video. Only a path with a drive letter counts as one. */
export function finishedAt(place: string): DoubaoTaskPatch {
  const isPath = /^[a-z]:[\\/]/i.test(place);
  return {
    status: "done",
    videoUrl: isPath ? null : place,
    localPath: isPath ? place : null,
    error: null,
  };
}
