import { cutText } from "../../../../shared/text.ts";
import { readStored } from "../../browser/uiStorage.ts";

/** Null for what is missing or isn't JSON. */
export function readJson(key: string): unknown {
  try {
    return JSON.parse(readStored(key) || "null");
  } catch {
    // A value that nobody can read is replaced by the next save.
    return null;
  }
}

export function cleanText(value: unknown, length: number): string {
  return typeof value === "string" ? cutText(value.trim(), length) : "";
}
