import { randomCharacters } from "../../../../shared/randomCharacters.ts";

let sequence = 7;

/** The id of a new record: "chap-…". */
export function uid(prefix: string): string {
  const id = `${prefix}-${Date.now().toString(36)}${sequence.toString(36)}${randomCharacters(3)}`;
  sequence += 1;
  return id;
}
