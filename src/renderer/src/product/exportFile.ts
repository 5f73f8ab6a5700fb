import { downloadBlob } from "../browser/download.ts";
import { localDateTime } from "../text/format.ts";

/** The local time: "2025-03-07 16:30". */
export const formatDateTime = (iso: string) => localDateTime(iso) || "—";

/** "-20250307-1630.md" */
export function timedEnding(extension: string, now = new Date()): string {
  const time = formatDateTime(now.toISOString()).replace(/[-:]/g, "").replace(" ", "-");
  return `-${time}.${extension}`;
}

/** The file's name tells when it was made. Answers whether the download was started. */
export function downloadTextFile(
  title: string,
  extension: string,
  text: string,
  contentType = "text/plain;charset=utf-8",
): boolean {
  try {
    downloadBlob(new Blob([text], { type: contentType }), title, timedEnding(extension));
    return true;
  } catch (error) {
    console.error("[product export]", error);
    return false;
  }
}
