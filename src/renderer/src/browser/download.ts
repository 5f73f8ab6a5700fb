/** Offers a text as a file of the user's. */
export function downloadText(fileName: string, text: string, type = "text/plain"): void {
  const address = URL.createObjectURL(new Blob([text], { type: `${type};charset=utf-8` }));
  const link = document.createElement("a");
  link.href = address;
  link.download = fileName;
  link.click();
  // The engine reads the address after the click has returned.
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}
