import { asRecord } from "./asRecord.ts";

/** Why a service did nothing, as its JSON tells it: servers know three places for that. */
export function failureWords(reply: unknown): string {
  const { error, message } = asRecord(reply);
  const places = [error, asRecord(error).message, message];
  const words = places.map((text) => (typeof text === "string" ? text.trim() : ""));
  return words.find(Boolean) ?? "";
}
