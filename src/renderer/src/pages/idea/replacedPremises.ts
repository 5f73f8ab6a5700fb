import { drop, type KeptRule, leave, offer, takeBack } from "../../../../shared/keptRule.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { type ProjectFields, useProjects } from "../../stores/projects/projects.ts";

// The premises that plans take the place of stay with their work, in the same write.

type Premises = Pick<Project, "premise" | "replacedPremises">;

const NOTHING_REPLACED = { kept: [], plan: "" };

/** A plan that nobody changed is in the chats anyway: it is kept only when a premise came back over it. */
const RULE: KeptRule<string> = { isOwn: () => true, isSame: (a, b) => a === b };

export function withPlan(stored: Premises, plan: string): ProjectFields {
  const { premise, replacedPremises: replaced = NOTHING_REPLACED } = stored;
  const isOwn = premise.trim() !== "" && premise !== replaced.plan;
  const kept = leave(RULE, replaced.kept, isOwn ? [premise] : []);
  return { premise: plan, replacedPremises: { kept: [...kept], plan } };
}

export function withPremiseBack(stored: Premises): ProjectFields {
  const { premise } = stored;
  const { wanted, kept } = offeredOf(stored);
  const displaced = premise.trim() ? [premise] : [];
  return {
    premise: wanted,
    replacedPremises: { kept: [...takeBack(RULE, kept, wanted, displaced)], plan: "" },
  };
}

function withoutPremise(stored: Premises): ProjectFields {
  const { replacedPremises = NOTHING_REPLACED } = stored;
  const { wanted, kept } = offeredOf(stored);
  return { replacedPremises: { ...replacedPremises, kept: [...drop(RULE, kept, wanted)] } };
}

function offeredOf({ premise, replacedPremises: { kept } = NOTHING_REPLACED }: Premises) {
  const [wanted] = offer(RULE, kept, (each) => each === premise);
  if (wanted === undefined) throw new Error("换下的设定已经不在了。");
  return { wanted, kept };
}

/** A failure reaches the caller, as with the others. */
export function writePremise(projectId: string, plan: string): Promise<Project> {
  return change(projectId, (stored) => withPlan(stored, plan));
}

export function takePremiseBack(projectId: string): Promise<Project> {
  return change(projectId, withPremiseBack);
}

export function dropKeptPremise(projectId: string): Promise<Project> {
  return change(projectId, withoutPremise);
}

async function change(
  projectId: string,
  edit: (stored: Project) => ProjectFields,
): Promise<Project> {
  const { editProject, loadBriefs } = useProjects.getState();
  // The list of works tells which of them has a premise to take back.
  const project = await editProject(projectId, edit).finally(loadBriefs);
  if (!project) throw new Error(PROJECT_MISSING);
  return project;
}
