import { id, number, oneOf, optional, record, type TypeOf, text, time } from "../shape.ts";

const doubaoMode = oneOf(["web-handoff", "cookie-api"], "web-handoff");
export type DoubaoMode = TypeOf<typeof doubaoMode>;

/** What the creator chooses for new videos. */
const videoChoice = {
  model: text("Seedance 2.0 Fast"),
  ratio: text("16:9"),
  durationSec: number(10),
};

export const doubaoConfig = record({
  mode: doubaoMode,
  ...videoChoice,
  bridgeBaseUrl: optional(text()),
});
export interface DoubaoConfig extends TypeOf<typeof doubaoConfig> {}

export interface DoubaoStatus {
  mode: DoubaoMode;
  bridgeConfigured: boolean;
  accountsCount: number;
  enabledAccounts: number;
  quotaToday: number;
  tasksToday: number;
  webUrl: string;
}

export const doubaoAccountStatus = oneOf(["unknown", "ok", "error"], "unknown");
export type DoubaoAccountStatus = TypeOf<typeof doubaoAccountStatus>;

export interface DoubaoAccount {
  id: string;
  name: string;
  cookieMasked: string;
  enabled: boolean;
  status: DoubaoAccountStatus;
  error?: string;
  quotaUsedToday: number;
  lastUsedAt?: string;
}

export interface DoubaoAccountInput {
  name?: string;
  cookie?: string;
}

export interface DoubaoAccountPatch {
  name?: string;
  enabled?: boolean;
  cookie?: string;
}

export interface DoubaoAccountTestResult {
  ok: boolean;
  message: string;
}

const doubaoTaskStatus = oneOf(["pending", "running", "done", "error"], "pending");
export type DoubaoTaskStatus = TypeOf<typeof doubaoTaskStatus>;

export const doubaoVideoTask = record({
  id: id(),
  prompt: text(),
  ...videoChoice,
  channel: oneOf(["doubao-free"], "doubao-free"),
  status: doubaoTaskStatus,
  createdAt: time(),
  updatedAt: time(),
  projectId: optional(text()),
  /** The caller's own reference, such as a shot id. */
  nodeId: optional(text()),
  accountId: optional(text()),
  videoUrl: optional(text()),
  localPath: optional(text()),
  error: optional(text()),
});
export interface DoubaoVideoTask extends TypeOf<typeof doubaoVideoTask> {}

type Clearable = "videoUrl" | "localPath" | "error";

/** Null clears a field. */
export type DoubaoTaskPatch = Partial<
  Omit<DoubaoVideoTask, Clearable> & Record<Clearable, string | null>
>;

export interface DoubaoGenerateRequest {
  prompt: string;
  model?: string;
  ratio?: string;
  durationSec?: number;
  projectId?: string;
  nodeId?: string;
  /** The creator makes it on the Doubao page, though there may be a bridge. */
  byHand?: boolean;
}
