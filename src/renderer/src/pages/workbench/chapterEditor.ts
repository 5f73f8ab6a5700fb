import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import { sharedEnds } from "../../../../shared/text.ts";
import type { Project, StoredText } from "../../../../shared/types/project.ts";
import { PROJECT_MISSING } from "../../../../shared/work/projectMissing.ts";
import { api } from "../../api/bridge.ts";
import { rememberChapter } from "../../stores/projects/lastChapter.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { type SaveState, valueSaver } from "../../stores/projects/valueSaver.ts";
import { type ChapterTyping, typedChapters } from "../../stores/typed/typedRecords.ts";
import { useUi } from "../../stores/ui/ui.ts";
import {
  type ChapterText,
  NO_CHAPTER,
  opened,
  reloaded,
  removed,
  saved,
  typed,
} from "./chapterText.ts";

/** A save follows each pause in typing. */
const PAUSE_MS = 2000;
/** More at once was pasted, deleted or undone: that is saved without waiting for a pause. */
const TYPED_AT_ONCE = 200;

interface ChapterEditorState extends ChapterText {
  projectId: string | null;
  /** The volume that holds the open chapter. */
  volumeId: string;
  selectedId: string | null;
  /** A save that the creator asked for is under way. */
  saving: boolean;
  /** False while a kept text is put back: keys are meant for that one, and the text field is read-only. */
  takesKeys: boolean;
}

interface ChapterEditor extends ChapterEditorState {
  /** Follows the project's stored copy until the function returned is called. */
  enter: (projectId: string | null) => () => void;
  leave: () => void;
  /** Opens the chapter, or none, and drops what is typed: `settle` comes first. */
  open: (chapterId: string | null) => void;
  /** The whole text after each change of it by hand. It is saved by itself, without a word. */
  type: (text: string) => void;
  /**
   * Sends what isn't saved before it returns, without a word: before a run starts from the text, or
   * when the page goes. Answers whether all of it is stored.
   */
  flush: () => Promise<boolean>;
  /** Saves at once and says so. Whether the text that was there at the call is stored now. */
  save: () => Promise<boolean>;
  /**
   * Before another chapter opens: saves what isn't saved, and what is typed until then. False when it
   * couldn't be, or when the creator chose otherwise meanwhile: then this chapter has to stay open.
   */
  settle: () => Promise<boolean>;
  /** Puts the chapter's first kept text in the place of the present one, which is kept in its turn. */
  takeBack: () => Promise<void>;
  /** Gives up the chapter's first kept text. */
  dismissKept: () => Promise<void>;
}

const START: ChapterEditorState = {
  ...NO_CHAPTER,
  projectId: null,
  volumeId: "",
  selectedId: null,
  saving: false,
  takesKeys: true,
};

function locate(project: Project | undefined, chapterId: string | null) {
  for (const volume of project?.volumes ?? []) {
    const chapter = volume.chapters.find(({ id }) => id === chapterId);
    if (chapter) return { volumeId: volume.id, chapter };
  }
  return null;
}

const { toast } = useUi.getState();

/** The text of the workbench's open chapter. What is typed there is on the disk within seconds. */
export const useChapterEditor = create<ChapterEditor>((set, get) => {
  const saver = valueSaver(storeText, showFailure, () => {}, typedChapters);
  let savesRunning = 0;
  let whyNotSaved = "";
  let isKeptChanging = false;
  let settling: Promise<boolean> | null = null;
  /** Counts what the creator turned to: of several quick clicks the last one is followed. */
  let turns = 0;

  function follow(): void {
    const { projectId, selectedId, chapter } = get();
    const project = useProjects.getState().details[projectId ?? ""];
    const place = locate(project, selectedId);
    if (place?.chapter === (chapter ?? undefined)) return;
    const isSame = chapter?.id === selectedId;
    // Text typed into a work that the creator deletes goes with it.
    if (!place) set(isSame && project ? removed : NO_CHAPTER);
    else
      set((state) => ({
        ...(isSame ? reloaded(state, place.chapter) : opened(place.chapter)),
        volumeId: place.volumeId,
      }));
  }

  async function storeText({ projectId, ...typed }: ChapterTyping): Promise<void> {
    const answer = await api.projects.saveText(projectId, typed);
    const { chapterId } = typed;
    const wasTakenOut = !locate(useProjects.getState().details[projectId], chapterId);
    // Until the page's copy has the chapter again its text counts as typed: it would leave the screen.
    if (wasTakenOut) await showPutBack(projectId, chapterId);
    else showStored(projectId, chapterId, answer);
    if (get().projectId !== projectId || get().chapter?.id !== chapterId) return;
    set((state) => saved(state, typed.text));
    follow();
  }

  /** Beside the text; a save by itself opens nothing and shows no message. */
  function showFailure({ failure }: Partial<SaveState>): void {
    if (failure === undefined) return;
    whyNotSaved = failure ?? "";
    set({ saveFailed: failure !== null });
  }

  /** The page's copy follows without being read again. */
  function showStored(projectId: string, chapterId: string, answer: StoredText): void {
    const { patchChapterLocal, patchProjectLocal } = useProjects.getState();
    const { updatedAt, ...text } = answer;
    patchChapterLocal(projectId, chapterId, text);
    patchProjectLocal(projectId, { updatedAt });
  }

  async function showPutBack(projectId: string, chapterId: string): Promise<void> {
    const project = await useProjects.getState().loadDetail(projectId, true);
    // It may have been deleted by hand right after the save.
    if (!locate(project ?? undefined, chapterId)) return;
    toast("这一章已被移出作品，你写的正文放回了本卷末尾。", "info");
  }

  /** Lets the core change what is kept of the chapter that is open at the call. */
  async function changeKept(operation: "takeKeptText" | "dropKeptText"): Promise<void> {
    const { projectId, chapter } = get();
    const first = chapter?.keptTexts?.[0];
    if (!projectId || !first || isKeptChanging) return;
    isKeptChanging = true;
    if (operation === "takeKeptText") set({ takesKeys: false });
    try {
      if (!(await saver.flush())) throw new Error("你写的还没有存上，请稍后再试。");
      const answer = await api.projects[operation](projectId, chapter.id, first.id);
      showStored(projectId, chapter.id, answer);
    } catch (error) {
      toast(messageOf(error), "error");
    }
    isKeptChanging = false;
    set({ takesKeys: true });
  }

  async function saveToLeave(): Promise<boolean> {
    while (get().dirty) {
      if (await saver.flush()) continue;
      if (whyNotSaved === PROJECT_MISSING) {
        toast("这部作品已经不在了。你写的还留着，作品回来后，下次打开程序时会放进去。", "info");
        return true;
      }
      toast("这一章还没有保存，先留在这里。", "error");
      return false;
    }
    return true;
  }

  return {
    ...START,

    enter: (projectId) => {
      if (projectId !== get().projectId) {
        void saver.flush();
        saver.end();
        set({ ...NO_CHAPTER, projectId, takesKeys: true });
      }
      follow();
      return useProjects.subscribe(({ details }, { details: earlier }) => {
        if (details !== earlier) follow();
      });
    },

    leave: () => {
      void saver.flush();
      saver.end();
      set(START);
    },

    open: (chapterId) => {
      turns += 1;
      const { projectId, selectedId } = get();
      if (chapterId !== selectedId) {
        saver.end();
        set({ takesKeys: true });
      }
      if (projectId && chapterId) rememberChapter(projectId, chapterId);
      set({ selectedId: chapterId });
      follow();
    },

    type: (text) => {
      const { projectId, volumeId, chapter, draft } = get();
      if (!projectId || !chapter) return;
      set((state) => typed(state, text));
      const { id: chapterId, title } = chapter;
      const { start, end } = sharedEnds(draft, text);
      const changed = Math.max(draft.length, text.length) - start - end;
      const delayMs = changed > TYPED_AT_ONCE ? 0 : PAUSE_MS;
      // A save that is under way changes what the text stands over.
      const { over } = get();
      const overNow = () => (get().chapter?.id === chapterId ? get().over : over);
      saver.change(
        () => ({ projectId, chapterId, text, over: overNow(), volumeId, title }),
        delayMs,
      );
    },

    flush: saver.flush,

    save: async () => {
      if (!get().chapter) return false;
      savesRunning += 1;
      set({ saving: true });
      const isSaved = await saver.flush();
      savesRunning -= 1;
      set({ saving: savesRunning > 0 });
      if (isSaved) toast("章节已保存", "success");
      else if (whyNotSaved) toast(whyNotSaved, "error");
      return isSaved;
    },

    settle: async () => {
      turns += 1;
      const turn = turns;
      settling ??= saveToLeave().finally(() => {
        settling = null;
      });
      return (await settling) && turn === turns;
    },

    takeBack: () => changeKept("takeKeptText"),

    dismissKept: () => changeKept("dropKeptText"),
  };
});
