import { create } from "zustand";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { PublishDraft } from "../../../../../shared/types/publish.ts";
import { api } from "../../../api/bridge.ts";
import { useUi } from "../../../stores/ui/ui.ts";

interface Drafts {
  /** The latest saved first. */
  drafts: PublishDraft[];
  isLoading: boolean;
  /** Why they couldn't be read. */
  error: string | null;
}

export const useDrafts = create<Drafts>(() => ({ drafts: [], isLoading: true, error: null }));

const { setState } = useDrafts;

export async function refreshDrafts(): Promise<void> {
  setState({ isLoading: true, error: null });
  try {
    setState({ drafts: await api.publish.drafts() });
  } catch (reason) {
    const error = messageOf(reason, "发布草稿读取失败");
    setState({ error });
    useUi.getState().toast(error, "error");
  } finally {
    setState({ isLoading: false });
  }
}

/** Shows the stored drafts, and those that another program stores, until the function returned is called. */
export function enterDrafts(): () => void {
  void refreshDrafts();
  return api.on.changedElsewhere((projectId) => {
    if (projectId === null) void refreshDrafts();
  });
}

/** For the list that a change is answered with. */
export function showDrafts(drafts: PublishDraft[]): void {
  setState({ drafts, error: null });
}
