import { asRecord } from "./asRecord.ts";

/** Why a service did nothing, as its JSON tells it: servers know three places for that. */
export function failureWords(reply: unknown): string {
  const { error, message } = asRecord(reply);
  const words = [error, asRecord(error).message, message];
  return (
    (words.find((text) => typeof text === "string" && text.trim() !== "") as string | undefined) ??
    ""
  );
}
