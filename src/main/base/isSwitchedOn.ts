/** In the Windows shell `set NAME=1 && …` gives the value a blank. */
export function isSwitchedOn(variable: string): boolean {
  return process.env[variable]?.trim() === "1";
}
