import { MODEL_FAILURES, type ModelFailureKind } from "../../../shared/modelRemedies.ts";

/** Why no model answered: the message for the creator, the kind for the core. */
export class ModelFailure extends Error {
  constructor(
    readonly kind: ModelFailureKind,
    before = "",
    after = "",
  ) {
    super(before + MODEL_FAILURES[kind].sentence + after);
  }
}
