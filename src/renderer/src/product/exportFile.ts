import { downloadBlob } from "../browser/download.ts";
import { localDateTime } from "../text/format.ts";

/** The local time: "2025-03-07 16:30". */
export const formatDateTime = (iso: string) => localDateTime(iso) || "—";

/** "prefix-20250307-1630.md" */
export function exportFileName(prefix: string, extension: string, now = new Date()): string {
  const time = formatDateTime(now.toISOString()).replace(/[-:]/g, "").replace(" ", "-");
  return `${prefix}-${time}.${extension}`;
}

/** Whether the download was started. */
export function downloadTextFile(
  fileName: string,
  text: string,
  contentType = "text/plain;charset=utf-8",
): boolean {
  try {
    downloadBlob(new Blob([text], { type: contentType }), fileName);
    return true;
  } catch (error) {
    console.error("[product export]", error);
    return false;
  }
}
