import { cutText } from "../../../../shared/text.ts";

/** What a prompt says between two marks; the text itself may hold the second one. */
export function between(prompt: string, start: string, end: string): string {
  const from = prompt.indexOf(start) + start.length;
  return prompt.slice(from, prompt.lastIndexOf(end)).trim();
}

/** What stands behind a label, or on the line below; empty where the creator has left it open. */
export function told(prompt: string, label: string): string {
  const [, behind = ""] = prompt.split(`\n${label}`);
  const [value = ""] = behind.trimStart().split("\n", 1);
  return value.startsWith("（未") ? "" : value.trim();
}

/** Short enough to stand in a sentence. */
export const quotable = (text: string) => cutText(text, 30).replace(/[，。！？；…]+$/, "");
