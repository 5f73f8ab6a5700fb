/** The Windows shell leaves quotation marks, and the blank before "&&", in the value of a variable. */
export function givenPath(value = ""): string {
  return value
    .trim()
    .replace(/^(["'])(.*)\1$/, "$2")
    .trim();
}
