/** Offers the data as a file of the user's. */
export function downloadBlob(data: Blob, fileName: string): void {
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
}
