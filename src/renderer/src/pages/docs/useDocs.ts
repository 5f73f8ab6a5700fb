import { create } from "zustand";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { Project } from "../../../../shared/types/project.ts";
import type { DocKind, WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { api } from "../../api/bridge.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useUi } from "../../stores/ui/ui.ts";
import { DOC_KIND_META, kindOf, titleOf } from "./docKinds.ts";
import {
  createWorkspaceDoc,
  ensureMdTitle,
  firstDoc,
  hasTitle,
  mergeDocsForSave,
  patchDocInList,
  removeDocFromList,
  uniqueDocTitle,
} from "./docList.ts";
import {
  closeDocInPane,
  type DocPane,
  emptyPane,
  openDocInPane,
  reconcilePane,
} from "./docPane.ts";
import { defaultDocsForProject } from "./docStarters.ts";
import { docsSaver } from "./docsSaver.ts";
import { clampRatio, EVEN_RATIO } from "./splitRatio.ts";

/** A save follows each pause in writing. */
const PAUSE_MS = 500;

/** The left pane and the right one. */
export type PaneSide = "a" | "b";

export type DocMode = "rich" | "source";

type DocsDialog = { type: "new" } | { type: "rename" | "delete"; doc: WorkspaceDoc };

interface DocsState {
  /** The open work as it was read. */
  project: Project | null;
  docs: WorkspaceDoc[];
  /** When the list that was read had been stored; null when there was none. */
  storedAt: string | null;
  panes: Record<PaneSide, DocPane>;
  /** Receives what is opened. The right pane only counts while it shows. */
  activePane: PaneSide;
  split: boolean;
  /** The left pane's share in percent. */
  splitRatio: number;
  mode: DocMode;
  query: string;
  folded: Partial<Record<DocKind, boolean>>;
  refreshing: boolean;
  dialog: DocsDialog | null;
  /** The document made last: it opens with the caret in it. */
  newDocId: string | null;
}

interface DocsActions {
  /** Shows the documents of a work that was just read, until `leave`. */
  enter: (project: Project) => void;
  leave: () => void;

  /** Whether everything is stored now. */
  saveNow: () => Promise<boolean>;
  /** Takes in what others have added to the stored list. */
  refresh: () => Promise<void>;

  updateContent: (id: string, content: string) => void;
  createDoc: (kind: DocKind, typedTitle: string) => void;
  /** False when another document has that title. */
  renameDoc: (doc: WorkspaceDoc, typedTitle: string) => boolean;
  removeDoc: (doc: WorkspaceDoc) => void;

  focusPane: (side: PaneSide) => void;
  /** Without a side it opens in the active pane. */
  openDocument: (id: string, side?: PaneSide) => void;
  closeTab: (id: string, side: PaneSide) => void;
  toggleSplit: () => void;
  setSplitRatio: (ratio: number) => void;

  setMode: (mode: DocMode) => void;
  search: (query: string) => void;
  toggleFolded: (kind: DocKind) => void;
  ask: (dialog: DocsDialog | null) => void;
}

const START: DocsState = {
  project: null,
  docs: [],
  storedAt: null,
  panes: { a: emptyPane, b: emptyPane },
  activePane: "a",
  split: false,
  splitRatio: EVEN_RATIO,
  mode: "rich",
  query: "",
  folded: {},
  refreshing: false,
  dialog: null,
  newDocId: null,
};

const { toast } = useUi.getState();

/** The documents of the open work, and how they lie on the desk. */
export const useDocs = create<DocsState & DocsActions>((set, get) => {
  /** Deleted during this visit: no stored list brings them back. */
  let removedIds = new Set<string>();

  function changeDocs(docs: WorkspaceDoc[], delayMs = PAUSE_MS): void {
    const { project } = get();
    if (!project || docs === get().docs) return;
    set({ docs });
    docsSaver.change(project.id, () => docs, delayMs);
  }

  function reconciledPanes(docs: WorkspaceDoc[]): DocsState["panes"] {
    const ids = new Set(docs.map(({ id }) => id));
    const { a, b } = get().panes;
    return { a: reconcilePane(a, ids), b: reconcilePane(b, ids) };
  }

  function setPane(side: PaneSide, pane: DocPane): void {
    set(({ panes }) => ({ panes: { ...panes, [side]: pane } }));
  }

  docsSaver.follow(({ id, docs, updatedAt }) => {
    if (get().project?.id !== id || !docs) return;
    set({ docs, panes: reconciledPanes(docs), storedAt: updatedAt });
  });

  return {
    ...START,

    enter: (project) => {
      removedIds = new Set();
      const known = docsSaver.open(project);
      const docs = known ?? defaultDocsForProject(project);
      const first = firstDoc(docs);
      set({
        ...START,
        project,
        docs,
        storedAt: known ? project.updatedAt : null,
        panes: { a: first ? openDocInPane(emptyPane, first.id) : emptyPane, b: emptyPane },
      });
    },

    leave: () => {
      void docsSaver.flush(get().project?.id);
      set(START);
    },

    saveNow: async () => {
      const { project, docs } = get();
      if (!project) return false;
      docsSaver.change(project.id, () => docs, 0);
      return docsSaver.flush(project.id);
    },

    refresh: async () => {
      const { project, refreshing } = get();
      if (!project || refreshing) return;
      const isOpen = () => get().project === project;
      const before = get().docs;
      set({ refreshing: true });
      try {
        if (docsSaver.unsaved(project.id) && !(await docsSaver.flush(project.id))) return;
        const stored = isOpen() && (await api.projects.get(project.id));
        if (!isOpen()) return;
        if (!stored) {
          toast("作品不存在或已删除", "error");
          return;
        }
        const local = get().docs;
        const others = stored.docs?.filter(({ id }) => !removedIds.has(id));
        const docs = mergeDocsForSave(local, others);
        const panes = reconciledPanes(docs);
        const first = firstDoc(docs);
        if (!panes.a.activeId && first) panes.a = openDocInPane(panes.a, first.id);
        set({ docs, panes, storedAt: stored.docs ? stored.updatedAt : null });
        useProjects.getState().keepDetail({ ...stored, ...(stored.docs && { docs }) });
        // A save that was sent meanwhile, or still waits, doesn't have what was just taken in.
        if (local !== before) docsSaver.change(project.id, () => docs, PAUSE_MS);
        toast("工作区文件已刷新", "success");
      } catch (error) {
        if (isOpen()) toast(`刷新失败：${messageOf(error)}`, "error");
      } finally {
        if (isOpen()) set({ refreshing: false });
      }
    },

    updateContent: (id, content) => changeDocs(patchDocInList(get().docs, id, { content })),

    createDoc: (kind, typedTitle) => {
      const { project, docs, folded } = get();
      if (!project) return;
      const title = uniqueDocTitle(
        docs,
        ensureMdTitle(typedTitle, DOC_KIND_META[kind].defaultTitle),
      );
      const doc = createWorkspaceDoc(title, kind, project);
      changeDocs([...docs, doc]);
      set({ folded: { ...folded, [kind]: false }, query: "", dialog: null, newDocId: doc.id });
      get().openDocument(doc.id);
      toast(`已新建「${title}」`, "success");
    },

    renameDoc: (doc, typedTitle) => {
      const { docs } = get();
      const title = ensureMdTitle(typedTitle, titleOf(doc));
      if (title !== titleOf(doc)) {
        if (hasTitle(removeDocFromList(docs, doc.id), title)) {
          toast("工作区里已有同名文档，请换一个名字", "error");
          return false;
        }
        changeDocs(patchDocInList(docs, doc.id, { title }));
        toast(`已重命名为「${title}」`, "success");
      }
      set({ dialog: null });
      return true;
    },

    removeDoc: (doc) => {
      removedIds.add(doc.id);
      changeDocs(removeDocFromList(get().docs, doc.id));
      set({ panes: reconciledPanes(get().docs) });
      toast(`已删除「${titleOf(doc)}」`, "info");
    },

    focusPane: (side) => {
      if (get().activePane !== side) set({ activePane: side });
    },

    openDocument: (id, side = receivingSide(get())) => {
      setPane(side, openDocInPane(get().panes[side], id));
      set({ activePane: side });
    },

    closeTab: (id, side) => setPane(side, closeDocInPane(get().panes[side], id)),

    toggleSplit: () => {
      const { split, panes, docs } = get();
      const current = panes.a.activeId ?? panes.b.activeId ?? docs[0]?.id;
      if (!split && panes.b.tabs.length === 0 && current) {
        setPane("b", openDocInPane(panes.b, current));
      }
      set({ split: !split, splitRatio: EVEN_RATIO, activePane: split ? "a" : "b" });
    },

    setSplitRatio: (ratio) => set({ splitRatio: clampRatio(ratio) }),

    setMode: (mode) => set({ mode }),
    search: (query) => set({ query }),
    toggleFolded: (kind) => set(({ folded }) => ({ folded: { ...folded, [kind]: !folded[kind] } })),
    ask: (dialog) => set({ dialog }),
  };
});

/** The pane that the toolbar tells of and the tree opens documents in. */
function receivingSide({ split, activePane }: DocsState): PaneSide {
  return split ? activePane : "a";
}

/** The document that the active pane shows. */
export function currentDoc(state: DocsState): WorkspaceDoc | undefined {
  const { activeId } = state.panes[receivingSide(state)];
  return state.docs.find(({ id }) => id === activeId);
}

/** Documents of unknown kinds stand among the notes. */
export function docsOfKind(docs: WorkspaceDoc[], kind: DocKind): WorkspaceDoc[] {
  return docs.filter((doc) => kindOf(doc) === kind);
}
