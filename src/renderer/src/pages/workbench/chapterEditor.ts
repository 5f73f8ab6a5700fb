import { create } from "zustand";
import type { Chapter, Project } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { countWords } from "../../text/format.ts";
import {
  answered,
  type ChapterText,
  chosen,
  NO_CHAPTER,
  opened,
  reloaded,
  removed,
  sent,
  type TextChoice,
  takenBack,
  typed,
} from "./chapterText.ts";
import { withChapterBack } from "./volumeEdits.ts";

interface ChapterEditorState extends ChapterText {
  projectId: string | null;
  /** The volume that holds the open chapter. */
  volumeId: string;
  selectedId: string | null;
  saving: boolean;
  /** While the creator is asked about two texts; null leaves both as they are. */
  choose: ((choice: TextChoice | null) => void) | null;
}

interface ChapterEditor extends ChapterEditorState {
  /** Follows the project's stored copy until the function returned is called. */
  enter: (projectId: string | null) => () => void;
  leave: () => void;
  /** Opens the chapter, or none, and drops what is typed: `settle` comes first. */
  open: (chapterId: string | null) => void;
  type: (text: string) => void;
  /** Undoes that another text took the place of the one on the screen. */
  takeBack: () => void;
  dismissReplaced: () => void;
  /** Whether the text that was there at the call is stored now. */
  save: () => Promise<boolean>;
  /** Saves what isn't saved. False when it couldn't be: then the chapter has to stay open. */
  settle: () => Promise<boolean>;
  /** The last call of a page that goes: nothing can be awaited any more. */
  sendPending: () => void;
}

const START: ChapterEditorState = {
  ...NO_CHAPTER,
  projectId: null,
  volumeId: "",
  selectedId: null,
  saving: false,
  choose: null,
};

function locate(project: Project | undefined, chapterId: string | null) {
  for (const volume of project?.volumes ?? []) {
    const chapter = volume.chapters.find(({ id }) => id === chapterId);
    if (chapter) return { volumeId: volume.id, chapter };
  }
  return null;
}

/** By chapter, the text last saved here: a run may put another in its place while it is closed. */
const savedHere = new Map<string, string>();

/** The text of the workbench's open chapter: nothing typed gets lost, nothing stored is covered. */
export const useChapterEditor = create<ChapterEditor>((set, get) => {
  let savesRunning = 0;
  let settling: Promise<boolean> | null = null;

  function follow(): void {
    const { projectId, selectedId, chapter } = get();
    const place = locate(useProjects.getState().details[projectId ?? ""], selectedId);
    if (place?.chapter === (chapter ?? undefined)) return;
    const isSame = chapter?.id === selectedId;
    if (!place) set(isSame ? removed : NO_CHAPTER);
    else
      set((state) => ({
        ...(isSame
          ? reloaded(state, place.chapter)
          : opened(place.chapter, savedHere.get(place.chapter.id))),
        volumeId: place.volumeId,
      }));
  }

  function ask(): Promise<TextChoice | null> {
    return new Promise((resolve) => {
      set({
        choose: (choice) => {
          set({ choose: null });
          resolve(choice);
        },
      });
    });
  }

  function chapterToPutBack(chapter: Chapter, content: string): Chapter {
    return { ...chapter, content, wordCount: countWords(content) };
  }

  async function send(projectId: string, chapter: Chapter): Promise<boolean> {
    const { draft, rift, volumeId } = get();
    const { updateChapter, editProject } = useProjects.getState();
    set(sent);
    const project =
      rift === "gone"
        ? await editProject(projectId, "volumes", (volumes) =>
            withChapterBack(volumes, volumeId, chapterToPutBack(chapter, draft)),
          )
        : await updateChapter(projectId, chapter.id, { content: draft });
    const savedAt = project && new Date().toISOString();
    if (savedAt) savedHere.set(chapter.id, draft);
    set((state) => answered(state, chapter.id, draft, savedAt));
    return savedAt !== null;
  }

  async function saveOpenChapter(projectId: string, chapter: Chapter): Promise<boolean> {
    // A run may have stored a text that this page hasn't heard of yet.
    await useProjects.getState().loadDetail(projectId, true);
    if (get().chapter?.id !== chapter.id || get().choose) return false;
    if (get().rift === "changed") {
      const choice = await ask();
      if (choice === null) return false;
      set((state) => chosen(state, choice));
      if (choice === "stored") return true;
    }
    if (!(await send(projectId, chapter))) return false;
    useUi.getState().toast("章节已保存", "success");
    return true;
  }

  async function saveAllTyped(): Promise<boolean> {
    while (get().dirty) {
      if (await get().save()) continue;
      useUi.getState().toast("这一章还没有保存，先留在这里。", "error");
      return false;
    }
    return true;
  }

  return {
    ...START,

    enter: (projectId) => {
      if (projectId !== get().projectId) {
        get().sendPending();
        set({ ...NO_CHAPTER, projectId });
      }
      follow();
      return useProjects.subscribe(follow);
    },

    leave: () => {
      get().sendPending();
      set(START);
    },

    open: (chapterId) => {
      set({ selectedId: chapterId });
      follow();
    },

    type: (text) => set((state) => typed(state, text)),

    takeBack: () => set(takenBack),

    dismissReplaced: () => {
      savedHere.delete(get().chapter?.id ?? "");
      set({ replaced: null });
    },

    save: async () => {
      const { projectId, chapter } = get();
      if (!projectId || !chapter) return false;
      savesRunning += 1;
      set({ saving: true });
      const isSaved = await saveOpenChapter(projectId, chapter);
      savesRunning -= 1;
      set({ saving: savesRunning > 0 });
      return isSaved;
    },

    settle: () => {
      // Two quick clicks wait for the same save: after the first one's answer the chapter may go.
      settling ??= saveAllTyped().finally(() => {
        settling = null;
      });
      return settling;
    },

    sendPending: () => {
      const { projectId, volumeId, chapter, draft, dirty, rift } = get();
      if (!projectId || !chapter || !dirty) return;
      const volumes = useProjects.getState().details[projectId]?.volumes ?? [];
      if (rift !== "gone") {
        // Not through the store: there a save may have to wait for an earlier one.
        void api.projects.updateChapter(projectId, chapter.id, { content: draft });
        return;
      }
      const whole = withChapterBack(volumes, volumeId, chapterToPutBack(chapter, draft));
      if (whole) void api.projects.update(projectId, { volumes: whole });
    },
  };
});
