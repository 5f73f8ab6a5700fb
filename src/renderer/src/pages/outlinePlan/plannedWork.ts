import { create } from "zustand";
import type { Project } from "../../../../shared/types/project.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { followRunOn, forgetRun } from "./planRun.ts";
import { settleSynopsis } from "./synopsisEdit.ts";

/** The novel being planned; it outlives the page. */
export const usePlannedWork = create<{ projectId: string | null }>(() => ({ projectId: null }));

/** A synopsis that can't be saved keeps its novel on the page. */
export async function chooseWork(projectId: string | null): Promise<void> {
  if (!(await settleSynopsis())) return;
  forgetRun();
  usePlannedWork.setState({ projectId });
  if (!projectId) return;
  followRunOn(projectId);
  await useProjects.getState().loadDetail(projectId, true);
}

/** As the projects store holds it; none until it is read. */
export function usePlannedProject(): Project | undefined {
  const { projectId } = usePlannedWork();
  return useProjects(({ details }) => (projectId ? details[projectId] : undefined));
}
