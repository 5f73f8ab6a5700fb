import { decodeText } from "../../../shared/decodeText.ts";

/** The text of a file that a person picked, whatever system it comes from. */
export async function readTextFile(file: Blob): Promise<string> {
  return decodeText(new Uint8Array(await file.arrayBuffer()));
}
