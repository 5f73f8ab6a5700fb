import type { ContinuityEntry, Project } from "../../shared/types/project.ts";

export const LEDGER_WORD: Record<ContinuityEntry["type"], string> = {
  foreshadow: "伏笔",
  event: "事件",
  state: "状态",
};

export function openEntries(project: Project): ContinuityEntry[] {
  return project.continuity.filter(({ status }) => status === "open");
}
