const lastChapters = new Map<string, string>();

/** The workbench tells which chapter it opens. */
export function rememberChapter(projectId: string, chapterId: string): void {
  lastChapters.set(projectId, chapterId);
}

/** Where the creator last wrote in this run of the program: for ways that lead back there. */
export function lastChapter(projectId: string): string | undefined {
  return lastChapters.get(projectId);
}
