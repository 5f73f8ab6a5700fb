import { createStore, type StoreApi } from "zustand/vanilla";
import { messageOf } from "../../../../../../shared/messageOf.ts";
import type { CanvasChatTurn } from "../../../../../../shared/types/canvas.ts";
import { api } from "../../../../api/bridge.ts";
import type { CanvasStep } from "../../../../canvas/takeBack.ts";
import { isLoaded, useCanvas } from "../../../../canvas/useCanvas.ts";
import { onProjectRemoved } from "../../../../stores/projects/projects.ts";
import { typedForm } from "../../../../stores/typed/typedForm.ts";
import { useUi } from "../../../../stores/ui/ui.ts";
import { assistantRequest } from "./assistantRequest.ts";

export interface ShownTurn extends CanvasChatTurn {
  id: string;
  /** The call itself failed. */
  error?: boolean;
  /** What an answer did to the canvas: a line for each kind, and the number of operations. */
  opLabels?: string[];
  opCount?: number;
  warnings?: string[];
  /** What this answer did, while it can be taken back. */
  undo?: CanvasStep | null;
  undone?: boolean;
}

export interface AssistantChat {
  /** Oldest first. */
  turns: ShownTurn[];
  input: string;
  /** The request that is awaited. */
  request: object | null;
  /** The last request was given up. */
  cancelled: boolean;
  setInput: (text: string) => void;
  /** `onCreated` hears of the last node that the answer makes. */
  send: (text: string, onCreated?: (nodeId: string) => void) => Promise<void>;
  /** The core goes on, but its answer counts no more. */
  cancel: () => void;
  undo: (turnId: string) => void;
}

let lastTurn = 0;

function newTurnId(role: ShownTurn["role"]): string {
  lastTurn += 1;
  return `${role === "user" ? "u" : "a"}-${Date.now().toString(36)}-${lastTurn}`;
}

/** By project. */
export const typedInputs = typedForm("canvasAssistant", { input: "" });

const chats = new Map<string, StoreApi<AssistantChat>>();

onProjectRemoved((projectId) => {
  leaveChat(projectId);
  chats.delete(projectId);
});

/** The conversation about the project's canvas. It outlives the panel, and with it the way back. */
export function chatAbout(projectId: string): StoreApi<AssistantChat> {
  const chat = chats.get(projectId) ?? assistantChat(projectId);
  chats.set(projectId, chat);
  return chat;
}

/**
 * The canvas is no longer shown: what an answer did to it now, nobody would see. The next visit loads it
 * again, and what came before can't be taken back then.
 */
export function leaveChat(projectId: string): void {
  const chat = chats.get(projectId);
  if (chat?.getState().request) chat.getState().cancel();
  chat?.setState(({ turns }) => ({ turns: turns.map((turn) => ({ ...turn, undo: null })) }));
}

/** One conversation about one project's canvas. */
export function assistantChat(projectId: string): StoreApi<AssistantChat> {
  const { toast } = useUi.getState();

  /** The canvas while it is this project's and can be changed. */
  function ownCanvas() {
    const canvas = useCanvas.getState();
    return isLoaded(canvas) && canvas.projectId === projectId ? canvas : null;
  }

  return createStore<AssistantChat>((set, get) => {
    function add(turn: Omit<ShownTurn, "id">): void {
      set(({ turns }) => ({ turns: [...turns, { ...turn, id: newTurnId(turn.role) }] }));
    }

    function applyAnswer(
      { reply, ops }: Awaited<ReturnType<typeof api.canvas.chat>>,
      onCreated?: (nodeId: string) => void,
    ): void {
      const canvas = ownCanvas();
      if (!canvas) {
        get().cancel();
        return;
      }
      const { labels, applied, warnings, created } = canvas.applyOps(ops);
      set(({ turns }) => ({ turns: turns.map((turn) => ({ ...turn, undo: null })) }));
      add({
        role: "assistant",
        content: reply.trim() || (applied > 0 ? "已按指令更新画布。" : "收到。"),
        opLabels: labels,
        opCount: applied,
        warnings,
        undo: applied > 0 ? useCanvas.getState().undo : null,
      });
      const newest = created.at(-1);
      if (newest) onCreated?.(newest);
    }

    return {
      turns: [],
      input: typedInputs.get(projectId).input,
      request: null,
      cancelled: false,

      setInput: (input) => {
        typedInputs.change({ input }, projectId);
        set({ input });
      },

      send: async (text, onCreated) => {
        const message = text.trim();
        if (!message || get().request) return;
        const canvas = ownCanvas();
        if (!canvas) {
          toast("画布尚未加载完成，请稍后再试", "error");
          return;
        }
        const request = assistantRequest(projectId, message, get().turns, canvas);
        const isAwaited = () => get().request === request;
        add({ role: "user", content: message });
        get().setInput("");
        set({ request, cancelled: false });
        const stopWatching = useCanvas.subscribe((now) => {
          if (now.projectId !== projectId && isAwaited()) get().cancel();
        });
        try {
          const answer = await api.canvas.chat(request);
          if (isAwaited()) applyAnswer(answer, onCreated);
        } catch (error) {
          const content = `画布助手调用失败：${messageOf(error)}`;
          if (isAwaited()) add({ role: "assistant", content, error: true });
        }
        stopWatching();
        if (isAwaited()) set({ request: null });
      },

      cancel: () => set({ request: null, cancelled: true }),

      undo: (turnId) => {
        const undo = get().turns.find(({ id }) => id === turnId)?.undo;
        // Another answer may have come while the creator was asked.
        const isNewest = undo && undo === useCanvas.getState().undo;
        if (!isNewest || !useCanvas.getState().undoLastOp()) {
          toast("这一轮操作已无法撤销（可能已被新的操作覆盖）", "error");
          return;
        }
        set(({ turns }) => ({
          turns: turns.map((turn) =>
            turn.id === turnId ? { ...turn, undo: null, undone: true } : turn,
          ),
        }));
        toast("已撤销本轮画布操作", "success");
      },
    };
  });
}
