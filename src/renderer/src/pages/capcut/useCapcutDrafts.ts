import { create } from "zustand";
import { MAY_BE_MADE, mayBeMade, payloadWasSaved } from "../../../../shared/capcutFailure.ts";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { CapcutChoice, CapcutDraft } from "../../../../shared/types/capcut.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { useRoute } from "../../shell/router.ts";
import { askUntilAnswered } from "../../stores/projects/leaving.ts";
import { useUi } from "../../stores/ui/ui.ts";

export interface CreationFailure {
  /** Of the record that was left; empty when there is none. */
  draftId: string;
  projectId: string;
  projectTitle: string;
  reason: string;
}

interface CapcutDraftsStore {
  /** Newest first, of all works; null while they aren't known. */
  drafts: CapcutDraft[] | null;
  creating: boolean;
  /** Of the last creation. */
  failure: CreationFailure | null;
  /** The draft whose deletion awaits the creator's word; empty for none, like the next. */
  pendingDeleteId: string;
  removingId: string;

  /** A visit begins: reads the drafts and forgets what the last one left open. */
  enter: () => Promise<void>;
  loadDrafts: () => Promise<void>;
  createDraft: (project: Project, name: string, choice: CapcutChoice) => Promise<void>;
  removeDraft: (id: string) => Promise<void>;
  /** An empty id takes the question back. */
  askDelete: (id: string) => void;
}

function saidOf(draft: CapcutDraft, reason: string): string {
  if (mayBeMade(draft)) return MAY_BE_MADE;
  const isSaved = payloadWasSaved(draft);
  return `接口失败：${isSaved ? "草稿 JSON 已保存，可按技能文档手动执行" : reason}`;
}

/** Outlives the page: a creation may take a minute, and its outcome is told wherever the creator is. */
export const useCapcutDrafts = create<CapcutDraftsStore>((set, get) => {
  const toast = useUi.getState().toast;

  return {
    drafts: null,
    creating: false,
    failure: null,
    pendingDeleteId: "",
    removingId: "",

    enter: async () => {
      set({ drafts: null, failure: null, pendingDeleteId: "" });
      try {
        set({ drafts: await api.capcut.list() });
      } catch {
        // The list says that it couldn't be read.
      }
    },

    loadDrafts: async () => {
      try {
        set({ drafts: await api.capcut.list() });
      } catch {
        toast("草稿记录加载失败", "error");
      }
    },

    createDraft: async (project, name, choice) => {
      const fail = (reason: string, said: string, draftId = "") => {
        set({ failure: { draftId, projectId: project.id, projectTitle: project.title, reason } });
        // The page says it itself.
        if (useRoute.getState().page !== "capcut") toast(said, "error");
      };
      set({ creating: true, failure: null });
      try {
        const draft = await askUntilAnswered(
          api.capcut.create({ ...choice, projectId: project.id, name }),
        );
        const others = get().drafts?.filter(({ id }) => id !== draft.id) ?? [];
        set({ drafts: [draft, ...others] });
        if (draft.status === "error") {
          const reason = draft.error || "接口不可用";
          fail(reason, saidOf(draft, reason), draft.id);
        } else {
          toast(`已生成剪映草稿《${draft.name}》`, "success");
        }
        void get().loadDrafts();
      } catch (error) {
        const reason = messageOf(error, "创建草稿失败");
        fail(reason, reason);
      }
      set({ creating: false });
    },

    removeDraft: async (id) => {
      set({ removingId: id });
      try {
        const drafts = await api.capcut.remove(id);
        // By now the question may stand at another draft.
        set(({ pendingDeleteId }) => ({
          drafts,
          pendingDeleteId: pendingDeleteId === id ? "" : pendingDeleteId,
        }));
        toast("已删除草稿记录", "success");
      } catch (error) {
        toast(messageOf(error, "删除失败"), "error");
      }
      set(({ removingId }) => ({ removingId: removingId === id ? "" : removingId }));
    },

    askDelete: (pendingDeleteId) => set({ pendingDeleteId }),
  };
});
