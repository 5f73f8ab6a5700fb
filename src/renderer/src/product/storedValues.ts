import { cutText } from "../../../shared/text.ts";

export function cleanText(value: unknown, length: number): string {
  return typeof value === "string" ? cutText(value.trim(), length) : "";
}
