import type { DraftStatus } from "../../../../../shared/types/publish.ts";
import type { Tone } from "../../../widgets/tone.ts";

interface DraftStatusMeta {
  label: string;
  badge: Tone;
  /** The button that moves the draft on. */
  action: string;
}

export const DRAFT_STATUS_META: Record<DraftStatus, DraftStatusMeta> = {
  draft: { label: "草稿", badge: "neutral", action: "标记待发布" },
  ready: { label: "待发布", badge: "warning", action: "标记已发布" },
  published: { label: "已发布", badge: "success", action: "退回草稿" },
};

/** A stored draft may hold any status: it shows as it is and goes back to the beginning. */
export function draftStatusMeta(status: string): DraftStatusMeta {
  return Object.hasOwn(DRAFT_STATUS_META, status)
    ? DRAFT_STATUS_META[status as DraftStatus]
    : { ...DRAFT_STATUS_META.published, label: status, badge: "neutral" };
}

export function nextDraftStatus(status: DraftStatus): DraftStatus {
  if (status === "draft") return "ready";
  return status === "ready" ? "published" : "draft";
}
