/** An error's own sentence, else the fallback. */
export function messageOf(error: unknown, fallback = String(error)): string {
  return error instanceof Error && error.message ? error.message : fallback;
}
