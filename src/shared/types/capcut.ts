import { id, oneOf, optional, record, type TypeOf, text, time } from "../shape.ts";

const capcutDraftStatus = oneOf(["draft", "exported", "error"], "draft");
export type CapcutDraftStatus = TypeOf<typeof capcutDraftStatus>;

export const capcutDraft = record({
  id: id(),
  name: text("未命名草稿"),
  createdAt: time(),
  status: capcutDraftStatus,
  baseUrl: text(),
  url: optional(text()),
  /** Why the service made no draft, and whether the payload was saved: see `payloadWasSaved`. */
  error: optional(text()),
});
export interface CapcutDraft extends TypeOf<typeof capcutDraft> {}

export interface CapcutStatus {
  configured: boolean;
  baseUrl: string;
}

/** What of a work goes into a draft; without a choice, as much as one takes from the work's beginning. */
export interface CapcutChoice {
  chapterId?: string;
  /** From 1: a long work fills several drafts. */
  part?: number;
}

export interface CapcutCreateRequest extends CapcutChoice {
  projectId: string;
  name?: string;
}
