/** Raised when a cancelled run reports progress; the user reads another sentence. */
export class CancelledError extends Error {
  constructor() {
    super("cancelled");
    this.name = "CancelledError";
  }
}

/** A refused precondition or an unusable reply; the message is the user's own sentence. */
export class BusinessException extends Error {
  constructor(message: string) {
    super(message);
    this.name = "BusinessException";
  }
}
