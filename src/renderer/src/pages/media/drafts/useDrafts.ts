import { create } from "zustand";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { PublishDraft } from "../../../../../shared/types/publish.ts";
import { api, hasDesktopBridge } from "../../../api/bridge.ts";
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

/**
 * Shows the list that a change was answered with. In a plain browser, where nothing keeps the drafts,
 * the answer is empty: `change` then does the same to the page's own list.
 */
export function showAnswer(
  answer: PublishDraft[],
  change: (own: PublishDraft[]) => PublishDraft[],
): void {
  const isOwn = answer.length === 0 && !hasDesktopBridge;
  setState(({ drafts }) => ({ drafts: isOwn ? change(drafts) : answer, error: null }));
}
