import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type {
  Chapter,
  ChapterStatus,
  ExportFormat,
  Project,
  ProjectBrief,
  ProjectInit,
} from "../../../../shared/types/project.ts";
import { makeEdit } from "../../../../shared/work/projectEdit.ts";
import { api } from "../../api/bridge.ts";
import { mapChapters } from "./volumes.ts";

/** The way of a chapter, in order. */
export const STATUS_FLOW: readonly ChapterStatus[] = [
  "idea",
  "outlined",
  "drafted",
  "reviewed",
  "final",
];

export type EditableField = Exclude<keyof Project, "id" | "createdAt" | "updatedAt">;
export type ProjectFields = Partial<Pick<Project, EditableField>>;

interface ProjectsStore {
  briefs: ProjectBrief[];
  briefsLoading: boolean;
  /** The last load of the list failed; what stood there before stays. */
  briefsFailed: boolean;
  /** Whole projects by id, as the core last answered them, with the local patches since. */
  details: Record<string, Project>;
  detailLoading: string | null;
  /** Why the last load of a whole project failed: it may be there all the same. */
  detailFailure: string | null;

  loadBriefs: () => Promise<void>;
  briefsReloadNeeded: () => void;
  /** The cached project when there is one; `force` always asks the core. */
  loadDetail: (id: string, force?: boolean) => Promise<Project | null>;
  refreshDetail: (id: string) => Promise<void>;

  create: (init: ProjectInit) => Promise<Project | null>;
  /** A failure reaches the caller. */
  remove: (id: string) => Promise<void>;
  /** A failure reaches the caller, a cancelled save dialog too. */
  export: (id: string, format: ExportFormat) => Promise<string>;

  /** The updated project, or null when it wasn't saved; so do the next two. */
  updateChapter: (
    projectId: string,
    chapterId: string,
    fields: Partial<Chapter>,
  ) => Promise<Project | null>;
  updateProject: (id: string, fields: Partial<Project>) => Promise<Project | null>;
  /**
   * Changes fields on the ground of what is stored now, in one write; edits of one project wait for
   * each other. `edit` answers the new values, or null when what it edits has gone: so does the
   * whole. It is asked again when the core has changed the project meanwhile. A failure reaches the
   * caller.
   */
  editProject: (
    projectId: string,
    edit: (project: Project) => ProjectFields | null | Promise<ProjectFields | null>,
  ) => Promise<Project | null>;

  /** The next three only change the cached copies; nothing is sent. */
  keepDetail: (project: Project) => void;
  patchChapterLocal: (projectId: string, chapterId: string, fields: Partial<Chapter>) => void;
  patchProjectLocal: (id: string, fields: Partial<Project>) => void;
}

/** Whoever is overtaken so many times in a row hears of it. */
const EDITS_AT_MOST = 20;

const removalListeners = new Set<(projectId: string) => void>();

/** Tells of every work that the creator removes. */
export function onProjectRemoved(listener: (projectId: string) => void): void {
  removalListeners.add(listener);
}

const lastChange = new Map<string, Promise<unknown>>();

/**
 * Runs a change after the project's earlier ones, so that none writes over what it hasn't read.
 * Without earlier ones it is sent at once: a page that closes has no later moment.
 */
function inTurn<T>(projectId: string, change: () => Promise<T>): Promise<T> {
  const earlier = lastChange.get(projectId);
  const turn = earlier ? earlier.then(change) : change();
  const settled = turn
    .catch(() => {})
    .then(() => {
      if (lastChange.get(projectId) === settled) lastChange.delete(projectId);
    });
  lastChange.set(projectId, settled);
  return turn;
}

export const useProjects = create<ProjectsStore>((set, get) => {
  function cache(project: Project): Project {
    set((state) => ({ details: { ...state.details, [project.id]: project } }));
    return project;
  }

  /** Null in place of a failure: the screens have their own texts. */
  async function change(
    projectId: string,
    send: () => Promise<Project | null>,
  ): Promise<Project | null> {
    try {
      const project = await inTurn(projectId, send);
      return project && cache(project);
    } catch {
      return null;
    }
  }

  return {
    briefs: [],
    briefsLoading: true,
    briefsFailed: false,
    details: {},
    detailLoading: null,
    detailFailure: null,

    loadBriefs: async () => {
      set({ briefsLoading: true });
      try {
        set({ briefs: await api.projects.list(), briefsFailed: false });
      } catch {
        set({ briefsFailed: true });
      }
      set({ briefsLoading: false });
    },

    briefsReloadNeeded: () => {
      void get().loadBriefs();
    },

    loadDetail: async (id, force = false) => {
      const cached = get().details[id];
      if (cached && !force) return cached;
      set({ detailLoading: id, detailFailure: null });
      try {
        const project = await api.projects.get(id);
        return project && cache(project);
      } catch (error) {
        set({ detailFailure: messageOf(error) });
        return null;
      } finally {
        // Another project may be on its way by now.
        if (get().detailLoading === id) set({ detailLoading: null });
      }
    },

    refreshDetail: async (id) => {
      await get().loadDetail(id, true);
      await get().loadBriefs();
    },

    create: async (init) => {
      try {
        const project = cache(await api.projects.create(init));
        await get().loadBriefs();
        return project;
      } catch {
        return null;
      }
    },

    remove: async (id) => {
      await api.projects.remove(id);
      set(({ briefs, details: { [id]: _, ...details } }) => ({
        briefs: briefs.filter((brief) => brief.id !== id),
        details,
      }));
      for (const tell of removalListeners) tell(id);
    },

    export: async (id, format) => (await api.projects.exportProject(id, format)).path,

    updateChapter: (projectId, chapterId, fields) =>
      change(projectId, () => api.projects.updateChapter(projectId, chapterId, fields)),

    updateProject: (id, fields) => change(id, () => api.projects.update(id, fields)),

    editProject: async (projectId, edit) => {
      const project = await inTurn(projectId, async () => {
        for (let tries = 0; tries < EDITS_AT_MOST; tries += 1) {
          const project = await api.projects.get(projectId);
          const fields = project && (await edit(project));
          if (!project || !fields) return null;
          const saved = await api.projects.edit(projectId, makeEdit(project, fields));
          if (saved) return saved;
        }
        throw new Error("这部作品正在别处不停地改动，没有存上。请稍后再试。");
      });
      return project && cache(project);
    },

    keepDetail: cache,

    patchChapterLocal: (projectId, chapterId, fields) => {
      const project = get().details[projectId];
      if (!project) return;
      const volumes = mapChapters(project.volumes, (chapter) =>
        chapter.id === chapterId ? { ...chapter, ...fields } : chapter,
      );
      cache({ ...project, volumes });
    },

    patchProjectLocal: (id, fields) => {
      const project = get().details[id];
      if (project) cache({ ...project, ...fields });
    },
  };
});
