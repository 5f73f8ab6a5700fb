export type SessionStatus = "idle" | "thinking" | "streaming" | "error";

export interface ChatMessage {
  id: string;
  role: "user" | "assistant" | "system";
  content: string;
  createdAt: string;
  command?: string;
  error?: string;
  /** The reply stopped before its end: at the token limit, or with the connection. */
  cutOff?: true;
}

export interface Session {
  id: string;
  title: string;
  projectId: string | null;
  createdAt: string;
  updatedAt: string;
  status: SessionStatus;
  messages: ChatMessage[];
}

export interface SessionInit {
  title?: string;
  projectId?: string | null;
}

export interface ChatRequest {
  sessionId: string;
  content: string;
}

export interface ChatAnswer {
  ok: boolean;
  error?: string;
}

export interface ChatDelta {
  sessionId: string;
  messageId: string;
  delta: string;
}

export interface ChatDone {
  sessionId: string;
  message: ChatMessage;
  error?: string;
}
