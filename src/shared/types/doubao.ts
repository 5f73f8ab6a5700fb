export type DoubaoMode = "web-handoff" | "cookie-api";

export interface DoubaoConfig {
  mode: DoubaoMode;
  model: string;
  ratio: string;
  durationSec: number;
  bridgeBaseUrl?: string;
}

export interface DoubaoStatus {
  mode: DoubaoMode;
  bridgeConfigured: boolean;
  accountsCount: number;
  enabledAccounts: number;
  quotaToday: number;
  tasksToday: number;
  webUrl: string;
}

export type DoubaoAccountStatus = "unknown" | "ok" | "error";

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

export type DoubaoTaskStatus = "pending" | "running" | "done" | "error";

export interface DoubaoVideoTask {
  id: string;
  prompt: string;
  model: string;
  ratio: string;
  durationSec: number;
  channel: "doubao-free";
  status: DoubaoTaskStatus;
  createdAt: string;
  updatedAt: string;
  projectId?: string;
  /** The caller's own reference, such as a shot id. */
  nodeId?: string;
  accountId?: string;
  videoUrl?: string;
  localPath?: string;
  error?: string;
}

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
}
