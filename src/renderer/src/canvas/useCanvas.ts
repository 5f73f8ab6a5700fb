import { create } from "zustand";
import { NODE_TYPES } from "../../../shared/canvas/nodeTypes.ts";
import { messageOf } from "../../../shared/messageOf.ts";
import type {
  CanvasFreeType,
  CanvasNode,
  CanvasNodeData,
  CanvasNodeType,
  CanvasOp,
  CanvasViewport,
} from "../../../shared/types/canvas.ts";
import type { Project } from "../../../shared/types/project.ts";
import { api } from "../api/bridge.ts";
import { readStored, removeStored, writeStored } from "../browser/uiStorage.ts";
import { useProjects } from "../stores/projects/projects.ts";
import { NO_FEEDBACK, type TurnFeedback, takeTurn } from "./assistantTurn.ts";
import { canvasSaver } from "./canvasSaver.ts";
import { canvasDoc, followProject, openCanvas } from "./document.ts";
import type { EditedCanvas } from "./edits.ts";
import * as edits from "./edits.ts";
import type { Point, Size } from "./geometry.ts";
import { dropKept, keptAfter, takeKept } from "./keptCards.ts";
import type { Asked } from "./operations/applyCanvasOps.ts";
import { enterQueue, outOfQueue } from "./queue.ts";
import { type CanvasStep, stepBetween, takeBack, takesWriting } from "./takeBack.ts";
import {
  centredViewport,
  clampZoom,
  firstViewport,
  fittingViewport,
  middleOf,
  nearestNode,
  UNPOSITIONED,
} from "./viewport.ts";

interface CanvasState extends EditedCanvas {
  /** The project that is loaded or being loaded. */
  projectId: string | null;
  /** As last loaded: after another project was asked for, the old one until that one is there. */
  project: Project | null;
  loading: boolean;
  error: string | null;
  /** The stage is to show all nodes as soon as it knows its size. */
  needsFit: boolean;
  saving: boolean;
  /** Milliseconds since the epoch; null before the first save since the load and after a failed one. */
  savedAt: number | null;
  /** Why the last save failed, until one succeeds. */
  saveFailure: string | null;
  /** The assistant's last turn, until it is taken back or the canvas is loaded. */
  undo: CanvasStep | null;

  /** Which types are shown; like the switches and panels below it outlives a change of project. */
  filters: Record<CanvasNodeType, boolean>;
  /** The tree's edges and the links. */
  showEdges: boolean;
  /** From characters to where they appear. */
  showWeak: boolean;
  assetOpen: boolean;
  chatOpen: boolean;
  /** Null leaves the choice to the assistant. */
  chatModel: string | null;
}

interface CanvasActions {
  load: (projectId: string) => Promise<void>;
  /** No project is open any more. */
  reset: () => void;
  persistNow: () => Promise<void>;
  /** The project was changed elsewhere: its cards follow, and what the stage shows stays in view. */
  projectStored: (project: Project, stage?: Size) => void;

  /** While a gesture moves the view, nothing of it is saved by itself: `persist` is false. */
  setViewport: (
    viewport: Partial<CanvasViewport>,
    options?: { persist?: boolean; delay?: number },
  ) => void;
  /**
   * Shows all nodes, those of hidden types too. In a work too long for that the view stays where one is:
   * at the place pressed, at the selected card or in the middle of the stage.
   */
  fitView: (stage: Size, pressed?: Point) => void;
  /** How a canvas begins that was never positioned, below what is covered. Nothing is saved for it. */
  takeFirstLook: (stage: Size, covered?: number) => void;
  /** Brings a node to the middle of the stage and selects it. */
  focusNode: (id: string, stage: Size, zoom?: number) => void;

  select: (id: string | null) => void;
  selectEdge: (id: string | null) => void;
  /** `placed` is false when a card of the project's goes back to where it stood by itself. */
  updateNodePosition: (id: string, x: number, y: number, placed?: boolean) => void;
  /** The project's nodes go back to where they stand by themselves. */
  relayout: () => CanvasStep | null;
  toggleCollapsed: (id: string) => void;
  /** The new node's id; null while no project is loaded. */
  createNode: (type: CanvasFreeType, world?: Point) => string | null;
  /** Each field of the patch replaces the node's whole. Only free nodes have data. */
  updateNodeData: (id: string, patch: CanvasNodeData) => void;
  /** The same for a field in which the creator types: what they delete there isn't kept. */
  typeIntoNode: (id: string, patch: CanvasNodeData) => void;
  /** The node waits for a generation; as there is none yet, not for long. */
  queueNode: (id: string, settings?: CanvasNodeData) => void;
  /** Null for a node of the project's. */
  deleteNode: (id: string) => CanvasStep | null;
  /** False when there is such an edge, or can't be one. */
  addEdge: (from: string, to: string, label?: string) => boolean;
  deleteEdge: (id: string) => boolean;

  /** Puts back a card or texts that something took away. */
  takeKept: (keptId: string) => void;
  dropKept: (keptId: string) => void;

  /** Applies an answer of the assistant, as one turn that can be undone. */
  applyOps: (ops: readonly CanvasOp[], asked?: Asked, stage?: Size) => TurnFeedback;
  /** False when there is no turn to undo. */
  undoLastOp: () => boolean;
  /** Whether that would delete what the creator wrote. */
  undoTakesWriting: () => boolean;
  /** False when that canvas is no longer open. */
  takeBack: (projectId: string, step: CanvasStep) => boolean;

  /** Without a value these three change to the other one. */
  setFilter: (type: CanvasNodeType, on?: boolean) => void;
  toggleAsset: (open?: boolean) => void;
  toggleChat: (open?: boolean) => void;
  setShowEdges: (on: boolean) => void;
  setShowWeak: (on: boolean) => void;
  setChatModel: (model: string | null) => void;
}

const CHAT_MODEL_KEY = "inkwren.canvas.chatModel";

const EMPTY_CANVAS = {
  structuralViews: [],
  views: [],
  nodes: [],
  structuralEdges: [],
  weakEdges: [],
  extraEdges: [],
  hiddenEdges: [],
  collapsed: {},
  kept: [],
  further: {},
  selectedId: null,
  selectedEdgeId: null,
  needsFit: true,
  saving: false,
  savedAt: null,
  undo: null,
} satisfies Partial<CanvasState>;

function startState(): CanvasState {
  return {
    ...EMPTY_CANVAS,
    projectId: null,
    project: null,
    loading: false,
    error: null,
    viewport: UNPOSITIONED,
    saveFailure: null,
    filters: Object.fromEntries(NODE_TYPES.map((type) => [type, true])) as CanvasState["filters"],
    showEdges: true,
    showWeak: true,
    assetOpen: false,
    chatOpen: false,
    chatModel: readStored(CHAT_MODEL_KEY),
  };
}

/** Only then is there something to change and to save. */
export function isLoaded({ project, projectId, loading, error }: CanvasState): boolean {
  return project !== null && project.id === projectId && !loading && error === null;
}

function hasArea({ width, height }: Size): boolean {
  return width > 0 && height > 0;
}

/** A card that has just come is seen, whatever was hidden. */
function showing(
  filters: CanvasState["filters"],
  added: readonly Pick<CanvasNode, "type">[],
): CanvasState["filters"] {
  const hidden = added.filter(({ type }) => !filters[type]);
  if (hidden.length === 0) return filters;
  return { ...filters, ...Object.fromEntries(hidden.map(({ type }) => [type, true])) };
}

/** The canvas of the open project. It outlives the page; the page reads it at every frame. */
export const useCanvas = create<CanvasState & CanvasActions>((set, get) => {
  /** Only the newest one counts. */
  let lastLoad = {};

  /** Without a delay the state only goes along with a save that waits already. */
  function save(delay?: number): void {
    const canvas = get();
    if (!canvas.projectId || !isLoaded(canvas)) return;
    const doc = () => canvasDoc({ ...canvas, nodes: outOfQueue(canvas.nodes) });
    canvasSaver.change(canvas.projectId, doc, delay);
  }

  /** What it takes from the canvas is kept, unless the change itself says what is. */
  function change(changes: Partial<CanvasState> | null, delay: number): boolean {
    if (!changes) return false;
    const { nodes, kept = nodes && keptAfter(get(), nodes) } = changes;
    set({ ...changes, ...(kept && { kept }) });
    save(delay);
    return true;
  }

  /** Answers how to take the change back. */
  function step(changes: Partial<CanvasState> | null, delay: number): CanvasStep | null {
    const before = get();
    return change(changes, delay) ? stepBetween(before, get()) : null;
  }

  canvasSaver.saves.subscribe((saves, before) => {
    const projectId = get().projectId ?? "";
    const now = saves[projectId];
    const earlier = before[projectId];
    if (!now || now === earlier) return;
    const isSettled = now.savedAt !== earlier?.savedAt;
    set({
      saving: now.saving,
      saveFailure: now.failure,
      ...(isSettled && { savedAt: now.savedAt }),
    });
  });

  canvasSaver.follow((project) => {
    const { viewport, needsFit } = get();
    if (!isLoaded(get()) || get().projectId !== project.id) return;
    const { isOutdated: _, ...content } = openCanvas(project);
    set({ ...content, project, viewport, needsFit });
  });

  return {
    ...startState(),

    load: async (projectId) => {
      if (get().loading && get().projectId === projectId) return;
      const load = {};
      lastLoad = load;
      // It is sent before the request below, whose answer has it then.
      void canvasSaver.flush();
      const saveFailure = canvasSaver.saves.getState()[projectId]?.failure ?? null;
      set({ ...EMPTY_CANVAS, projectId, loading: true, error: null, saveFailure });
      try {
        const project = await api.projects.get(projectId);
        if (load !== lastLoad) return;
        if (!project) {
          set({ loading: false, error: "作品不存在或已删除", project: null });
          return;
        }
        useProjects.getState().keepDetail(project);
        // What couldn't be saved is still the newest state.
        const canvas = canvasSaver.open(project);
        const { isOutdated, ...content } = openCanvas({ ...project, canvas });
        set({ ...content, project, loading: false });
        if (isOutdated) save(500);
      } catch (error) {
        if (load === lastLoad) {
          set({ loading: false, error: messageOf(error, "画布加载失败") });
        }
      }
    },

    reset: () => {
      lastLoad = {};
      void canvasSaver.flush();
      set(startState());
    },

    persistNow: async () => {
      save(0);
      await canvasSaver.flush(get().projectId ?? "");
    },

    projectStored: (project, stage) => {
      const canvas = get();
      if (canvas.project?.id !== project.id) return;
      if (!isLoaded(canvas)) {
        set({ project });
        return;
      }
      const content = followProject(canvas, project, stage);
      const known = new Set(canvas.nodes);
      const changed = content.nodes.filter((node) => !known.has(node));
      const ids = new Set(canvas.nodes.map(({ id }) => id));
      const added = changed.filter(({ id }) => !ids.has(id));
      set({
        ...content,
        project,
        filters: showing(canvas.filters, added),
        needsFit: canvas.needsFit || canvas.nodes.length === 0,
      });
      if (changed.length > 0 || content.nodes.length < canvas.nodes.length) save(500);
    },

    setViewport: (wanted, { persist = true, delay = 500 } = {}) => {
      const { viewport } = get();
      const finite = (value: number | undefined, now: number) =>
        value !== undefined && Number.isFinite(value) ? value : now;
      set({
        viewport: {
          x: finite(wanted.x, viewport.x),
          y: finite(wanted.y, viewport.y),
          zoom: clampZoom(wanted.zoom ?? viewport.zoom),
        },
      });
      save(persist ? delay : undefined);
    },

    fitView: (stage, pressed) => {
      const { nodes, selectedId, viewport } = get();
      if (!hasArea(stage)) return;
      const selected = pressed ? undefined : nodes.find(({ id }) => id === selectedId);
      const card = selected ?? nearestNode(nodes, pressed ?? middleOf(viewport, stage));
      if (card) change({ viewport: fittingViewport(nodes, stage, card), needsFit: false }, 600);
      else set({ viewport: UNPOSITIONED, needsFit: false });
    },
    takeFirstLook: (stage, covered = 0) => {
      const { nodes } = get();
      if (!hasArea(stage)) return;
      const viewport = nodes.length > 0 ? firstViewport(nodes, stage, covered) : UNPOSITIONED;
      set({ viewport, needsFit: false });
      save();
    },

    focusNode: (id, stage, zoom = 1.15) => {
      const { nodes } = get();
      const node = nodes.find((candidate) => candidate.id === id);
      if (!node || !hasArea(stage)) return;
      const viewport = centredViewport(node, stage, zoom);
      change({ viewport, selectedId: id, selectedEdgeId: null }, 600);
    },

    select: (id) => set({ selectedId: id, selectedEdgeId: null }),
    selectEdge: (id) => set({ selectedEdgeId: id, ...(id && { selectedId: null }) }),

    updateNodePosition: (id, x, y, placed) => {
      change(edits.moveNode(get(), id, { x, y }, placed), 300);
    },
    relayout: () => step(edits.relayout(get()), 300),
    toggleCollapsed: (id) => {
      change(edits.toggleCollapsed(get(), id), 300);
    },

    createNode: (type, world = { x: 0, y: 0 }) => {
      if (!isLoaded(get())) return null;
      const changes = edits.createNode(get(), type, world);
      change({ ...changes, filters: showing(get().filters, [{ type }]) }, 200);
      return changes?.selectedId ?? null;
    },
    updateNodeData: (id, patch) => {
      change(edits.updateNodeData(get(), id, patch), 300);
    },
    typeIntoNode: (id, patch) => {
      change(edits.typeIntoNode(get(), id, patch), 300);
    },
    queueNode: (id, settings) => {
      enterQueue(id, () => {
        const node = get().nodes.find((candidate) => candidate.id === id);
        if (node?.data?.status !== "queued") return;
        change(edits.updateNodeData(get(), id, { status: "idle" }), 300);
      });
      change(edits.updateNodeData(get(), id, { ...settings, status: "queued" }), 300);
    },
    deleteNode: (id) => step(edits.deleteNode(get(), id), 200),
    addEdge: (from, to, label) =>
      isLoaded(get()) && change(edits.addEdge(get(), from, to, label), 200),
    deleteEdge: (id) => change(edits.deleteEdge(get(), id), 200),

    takeKept: (keptId) => {
      change(takeKept(get(), keptId), 200);
    },
    dropKept: (keptId) => {
      change(dropKept(get(), keptId), 200);
    },

    applyOps: (ops, asked, stage) => {
      if (!isLoaded(get())) return NO_FEEDBACK;
      const { changes, feedback } = takeTurn(get(), ops, asked, stage);
      const undo = step(changes, 400);
      const created = get().nodes.filter(({ id }) => feedback.created.includes(id));
      if (undo && feedback.applied > 0) set({ undo, filters: showing(get().filters, created) });
      return feedback;
    },
    undoLastOp: () => {
      const { undo } = get();
      return change(undo && { ...takeBack(get(), undo), undo: null }, 200);
    },
    undoTakesWriting: () => {
      const { nodes, undo } = get();
      return undo !== null && takesWriting(nodes, undo);
    },
    takeBack: (projectId, step) => {
      const isOpen = isLoaded(get()) && get().projectId === projectId;
      return change(isOpen ? takeBack(get(), step) : null, 200);
    },

    setFilter: (type, on) =>
      set(({ filters }) => ({ filters: { ...filters, [type]: on ?? !filters[type] } })),
    toggleAsset: (open) => set(({ assetOpen }) => ({ assetOpen: open ?? !assetOpen })),
    toggleChat: (open) => set(({ chatOpen }) => ({ chatOpen: open ?? !chatOpen })),
    setShowEdges: (showEdges) => set({ showEdges }),
    setShowWeak: (showWeak) => set({ showWeak }),
    setChatModel: (chatModel) => {
      if (chatModel) writeStored(CHAT_MODEL_KEY, chatModel);
      else removeStored(CHAT_MODEL_KEY);
      set({ chatModel });
    },
  };
});
