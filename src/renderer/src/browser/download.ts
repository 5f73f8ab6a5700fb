import { exportName } from "../../../shared/fileName.ts";

/** Offers the data as a file of the user's, named by a title and what follows it. Answers the name. */
export function downloadBlob(data: Blob, title: string, ending: string): string {
  const fileName = exportName(title, ending);
  const address = URL.createObjectURL(data);
  const link = document.createElement("a");
  link.href = address;
  link.download = fileName;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  // The engine reads the address after the click has returned.
  setTimeout(() => URL.revokeObjectURL(address), 2000);
  return fileName;
}
