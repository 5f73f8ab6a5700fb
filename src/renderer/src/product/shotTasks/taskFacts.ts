import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";

/** The only tie between a task and the wizard that made it: "promo-3" is the promo wizard's shot 3. */
export type TaskPrefix = "promo-" | "selling-";

type Tasks = readonly DoubaoVideoTask[];

export const tasksOf = (tasks: Tasks, prefix: TaskPrefix) =>
  tasks.filter(({ nodeId }) => nodeId?.startsWith(prefix));

/**
 * The newest task of a shot number, whichever storyboard of the product it was made for; one made before
 * the product was begun isn't its own.
 */
export const taskOfShot = (tasks: Tasks, prefix: TaskPrefix, shot: number, begunAt: string) =>
  tasks.find(({ nodeId, createdAt }) => nodeId === `${prefix}${shot}` && createdAt >= begunAt);

/** The shot's number as digits, if the task names one. */
export function shotOfTask({ nodeId = "" }: DoubaoVideoTask, prefix: TaskPrefix): string {
  const rest = nodeId.slice(prefix.length);
  return nodeId.startsWith(prefix) && /^\d+$/.test(rest) ? rest : "";
}
