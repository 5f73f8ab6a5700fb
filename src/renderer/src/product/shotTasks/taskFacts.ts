import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import { isSameProduct } from "../currentProduct.ts";
import { productOfPrompt } from "../shotPrompt.ts";

/** Ties a task to the wizard that made it: "promo-3" is the promo wizard's shot 3. */
export type TaskPrefix = "promo-" | "selling-";

type Tasks = readonly DoubaoVideoTask[];

export const tasksOf = (tasks: Tasks, prefix: TaskPrefix) =>
  tasks.filter(({ nodeId }) => nodeId?.startsWith(prefix));

/** Whose videos are looked for. */
export interface TaskOwner {
  productName: string;
  /** When the wizard began with it: products without a name are told by their time. */
  begunAt: string;
}

export function isTaskOf(
  { productName, begunAt }: TaskOwner,
  { prompt, createdAt }: DoubaoVideoTask,
): boolean {
  const product = productOfPrompt(prompt) ?? "";
  return isSameProduct(product, productName) && (product !== "" || createdAt >= begunAt);
}

/** The newest task of a shot number, whichever storyboard of the product it was made for. */
export const taskOfShot = (tasks: Tasks, prefix: TaskPrefix, shot: number, owner: TaskOwner) =>
  tasks.find((task) => task.nodeId === `${prefix}${shot}` && isTaskOf(owner, task));

/** The shot's number as digits, if the task names one. */
export function shotOfTask({ nodeId = "" }: DoubaoVideoTask, prefix: TaskPrefix): string {
  const rest = nodeId.slice(prefix.length);
  return nodeId.startsWith(prefix) && /^\d+$/.test(rest) ? rest : "";
}
