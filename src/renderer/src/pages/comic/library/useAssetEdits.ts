import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../../shared/work/projectMissing.ts";
import { type ProjectFields, useProjects } from "../../../stores/projects/projects.ts";
import { useToast } from "../../../stores/ui/ui.ts";

export interface AssetEdits {
  isSaving: boolean;
  /**
   * Changes what is stored of the work now and tells how it went; answers whether it is saved. An
   * edit that can't be made throws the sentence that says why.
   */
  save: (edit: (project: Project) => ProjectFields, done: () => string) => Promise<boolean>;
}

export function useAssetEdits(projectId: string): AssetEdits {
  const [running, setRunning] = useState(0);
  const toast = useToast();
  return {
    isSaving: running > 0,
    async save(edit, done) {
      setRunning((count) => count + 1);
      try {
        const project = await useProjects.getState().editProject(projectId, edit);
        if (!project) throw new Error(PROJECT_MISSING);
        toast(done(), "success");
        return true;
      } catch (error) {
        toast(messageOf(error, "保存失败"), "error");
        return false;
      } finally {
        setRunning((count) => count - 1);
      }
    },
  };
}
