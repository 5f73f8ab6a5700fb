/** Why a run ended that the creator cancelled. Told where some of its work was done by then. */
export class CancelledError extends Error {
  constructor() {
    super("已取消，做好的部分留着。");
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
