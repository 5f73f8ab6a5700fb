export type CapcutDraftStatus = "draft" | "exported" | "error";

export interface CapcutDraft {
  id: string;
  name: string;
  createdAt: string;
  status: CapcutDraftStatus;
  baseUrl: string;
  url?: string;
  /** Why the service made no draft, and whether the payload was kept: see `payloadWasKept`. */
  error?: string;
}

export interface CapcutStatus {
  configured: boolean;
  baseUrl: string;
}

export interface CapcutCreateRequest {
  projectId: string;
  name?: string;
}
