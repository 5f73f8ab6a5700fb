import type { Project } from "../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { type ProjectFields, useProjects } from "../../stores/projects/projects.ts";

// The premises that plans take the place of stay with their work, in the same write.

type Premises = Pick<Project, "premise" | "replacedPremises">;

const NOTHING_REPLACED = { kept: [], plan: "" };

/** What is kept once the present premise leaves. A plan that nobody changed is in the chats anyway. */
function withLeaving({ premise, replacedPremises = NOTHING_REPLACED }: Premises): string[] {
  const { kept, plan } = replacedPremises;
  return premise.trim() && premise !== plan && !kept.includes(premise) ? [...kept, premise] : kept;
}

export function withPlan(stored: Premises, plan: string): ProjectFields {
  const kept = withLeaving(stored).filter((premise) => premise !== plan);
  return { premise: plan, replacedPremises: { kept, plan } };
}

/** The first one comes back: of several plans in a row, none is worth more than what stood there first. */
export function withPremiseBack(stored: Premises): ProjectFields | null {
  const [first] = stored.replacedPremises?.kept ?? [];
  if (first === undefined) return null;
  const kept = withLeaving(stored).filter((premise) => premise !== first);
  return { premise: first, replacedPremises: { kept, plan: "" } };
}

/** A failure reaches the caller, as with the others. */
export function writePremise(projectId: string, plan: string): Promise<Project> {
  return change(projectId, (stored) => withPlan(stored, plan));
}

export function takePremiseBack(projectId: string): Promise<Project> {
  return change(projectId, withPremiseBack);
}

export function dropKeptPremise(projectId: string): Promise<Project> {
  return change(projectId, ({ replacedPremises = NOTHING_REPLACED }) => ({
    replacedPremises: { ...replacedPremises, kept: replacedPremises.kept.slice(1) },
  }));
}

async function change(
  projectId: string,
  edit: (stored: Project) => ProjectFields | null,
): Promise<Project> {
  const project = await useProjects.getState().editProject(projectId, edit);
  if (!project) throw new Error(PROJECT_MISSING);
  // The list of works tells which of them has a premise to take back.
  await useProjects.getState().loadBriefs();
  return project;
}
