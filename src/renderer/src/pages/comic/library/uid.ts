import { randomCharacters } from "../../../../../shared/randomCharacters.ts";
import { nextStamp } from "../../../stores/projects/volumes.ts";

/** An id for a new record; two that are made in one moment differ too. */
export function uid(prefix: "char" | "var" | "wb" | "char-imp" | "wb-imp"): string {
  return `${prefix}-${nextStamp().toString(36)}-${randomCharacters(4)}`;
}
