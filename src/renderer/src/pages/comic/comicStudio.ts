import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { Project, ProjectBrief, ProjectInit } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { loadVideoTasks } from "../../stores/doubao/videoTasks.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { sortStudioBriefs } from "../../stores/projects/studioBriefs.ts";
import { rememberWork, useStudioWork } from "../../stores/projects/studioWork.ts";

/** What stands below the page's head. */
type Shown =
  | { state: "loading" }
  /** The work itself is in `useProjects`. */
  | { state: "work"; projectId: string }
  | { state: "none" }
  | { state: "failed"; message: string };

interface ComicStudio {
  briefs: ProjectBrief[];
  /** The chosen work; empty for none. */
  projectId: string;
  /** Follows the choice as soon as the work is there. */
  shown: Shown;
  /** Whether the asset library is open on the page. */
  assetsOpen: boolean;

  /** Each visit begins with the work that a studio opened last, else with the first of the list. */
  open: () => Promise<void>;
  /** Closes the asset library: it was open for another work. */
  choose: (projectId: string) => Promise<void>;
  setAssetsOpen: (assetsOpen: boolean) => void;
  /** Creates a work and shows it. A failure reaches the caller. */
  createWork: (init: ProjectInit) => Promise<Project>;
  /** A work changed, the chosen one or another. */
  workChanged: (project: Project) => void;
}

export const useComicStudio = create<ComicStudio>((set, get) => {
  let reads = 0;

  async function loadBriefs(): Promise<ProjectBrief[]> {
    const briefs = sortStudioBriefs(await api.projects.list());
    set({ briefs });
    return briefs;
  }

  async function show(projectId: string): Promise<void> {
    reads += 1;
    const read = reads;
    set({ projectId });
    rememberWork(projectId);
    if (!projectId) {
      set({ shown: { state: "none" } });
      return;
    }
    if (get().shown.state !== "work") set({ shown: { state: "loading" } });
    let shown: Shown;
    try {
      const project = await api.projects.get(projectId);
      if (project) useProjects.getState().keepDetail(project);
      shown = project ? { state: "work", projectId } : { state: "none" };
    } catch (error) {
      shown = { state: "failed", message: messageOf(error, "作品加载失败") };
    }
    if (read === reads) set({ shown });
  }

  return {
    briefs: [],
    projectId: "",
    shown: { state: "loading" },
    assetsOpen: false,

    open: async () => {
      reads += 1;
      const read = reads;
      const { shown } = get();
      const { projectId } = useStudioWork.getState();
      const isHere =
        shown.state === "work" &&
        shown.projectId === projectId &&
        useProjects.getState().details[projectId];
      set({ shown: isHere ? shown : { state: "loading" } });
      void loadVideoTasks();
      // A work may have been created or chosen while the list was on its way.
      const isAwaited = () => read === reads;
      try {
        const briefs = await loadBriefs();
        const work = briefs.find(({ id }) => id === projectId) ?? briefs[0];
        if (isAwaited()) await show(work?.id ?? "");
      } catch (error) {
        const message = messageOf(error, "作品列表加载失败");
        if (isAwaited()) set({ shown: { state: "failed", message } });
      }
    },

    choose: (projectId) => {
      set({ assetsOpen: false });
      return show(projectId);
    },

    setAssetsOpen: (assetsOpen) => set({ assetsOpen }),

    createWork: async (init) => {
      const project = await api.projects.create(init);
      // It exists: a list that can't be read is no reason to say otherwise.
      await loadBriefs().catch(() => {});
      await show(project.id);
      return project;
    },

    workChanged: ({ id, updatedAt }) =>
      set(({ briefs }) => ({
        briefs: briefs.map((brief) => (brief.id === id ? { ...brief, updatedAt } : brief)),
      })),
  };
});
