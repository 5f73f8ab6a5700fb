/** Whether a text is the address of a web page, which alone may be opened in the system browser. */
export function isWebAddress(text: string): boolean {
  return /^\s*https?:\/\//i.test(text) && URL.canParse(text);
}
