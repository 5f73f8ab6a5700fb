import { useEffect } from "react";
import { create } from "zustand";
import { randomCharacters } from "../../../../shared/randomCharacters.ts";
import type { PipelineEvent } from "../../../../shared/types/pipeline.ts";
import { api } from "../../api/bridge.ts";
import type { Toast, ToastAction, ToastKind } from "../../widgets/ToastList.tsx";

export const TOAST_MS = 3600;

export interface ToastOptions {
  /** A button on the toast, which leaves when it is pressed. */
  action?: ToastAction;
  /** How long it stays, in ms. */
  lasts?: number;
}

interface UiStore {
  /** Whether the context panel at the right is open. */
  ctxOpen: boolean;
  /** Oldest first. */
  toasts: Toast[];
  /** Without an argument the panel changes sides. */
  toggleCtx: (open?: boolean) => void;
  toast: (text: string, kind?: ToastKind, options?: ToastOptions) => void;
}

export const useUi = create<UiStore>((set) => ({
  ctxOpen: false,
  toasts: [],

  toggleCtx: (open) => set((state) => ({ ctxOpen: open ?? !state.ctxOpen })),

  toast: (text, kind = "info", { action, lasts = TOAST_MS } = {}) => {
    const id = `t-${Date.now()}-${randomCharacters(4)}`;
    const leave = () =>
      set((state) => ({ toasts: state.toasts.filter((toast) => toast.id !== id) }));
    const press = () => {
      leave();
      action?.press();
    };
    const toast = { id, kind, text, action: action && { label: action.label, press } };
    set((state) => ({ toasts: [...state.toasts, toast] }));
    setTimeout(leave, lasts);
  },
}));

export function useToast(): UiStore["toast"] {
  return useUi((state) => state.toast);
}

/** Long enough to look at what was done. */
export const WAY_BACK_MS = 10_000;

/** Says what was done, and offers to take it back. */
export function tellWithWayBack(text: string, takeBack: () => void): void {
  const action = { label: "撤销", press: takeBack };
  useUi.getState().toast(text, "success", { action, lasts: WAY_BACK_MS });
}

export function applyTheme(theme: string): void {
  document.documentElement.dataset.theme = theme;
}

type Listener<T> = (payload: T) => void;

const pipelineListeners = new Set<Listener<PipelineEvent>>();
const skillsListeners = new Set<Listener<void>>();

function listen<T>(listeners: Set<Listener<T>>, listener: Listener<T>): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

function tellAll<T>(listeners: Set<Listener<T>>, payload: T): void {
  // A copy, so that a listener added meanwhile doesn't hear of this event.
  for (const listener of [...listeners]) listener(payload);
}

/** Hears the events of every pipeline run, until the function returned is called. */
export function onPipelineEvent(listener: (event: PipelineEvent) => void): () => void {
  return listen(pipelineListeners, listener);
}

/** Hears when the local skills have changed, until the function returned is called. */
export function onSkillsChanged(listener: () => void): () => void {
  return listen(skillsListeners, listener);
}

/** The UI's one subscription to these pushes; ends both when called. */
export function connectPushes(): () => void {
  const stops = [
    api.on.pipelineEvent((event) => tellAll(pipelineListeners, event)),
    api.on.skillsChanged(() => tellAll(skillsListeners, undefined)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** For one component at the root of the app. */
export function usePushBridge(): void {
  useEffect(connectPushes, []);
}
