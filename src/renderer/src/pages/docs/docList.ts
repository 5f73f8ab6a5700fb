import { randomCharacters } from "../../../../shared/randomCharacters.ts";
import type { Project } from "../../../../shared/types/project.ts";
import type { DocKind, WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { DOC_KIND_META, kindOf, titleOf } from "./docKinds.ts";
import { docStarter } from "./docStarters.ts";

// Every edit answers a new list, or the very list it was given when nothing changes.

let docSeq = 0;

function newDocId(): string {
  docSeq += 1;
  return `doc-${Date.now().toString(36)}-${docSeq}-${randomCharacters(4)}`;
}

/** The file name that is meant by what was typed. */
export function ensureMdTitle(typed: string, fallback: string): string {
  const title = typed.trim();
  if (!title) return fallback;
  return /\.[a-z]{2,6}$/i.test(title) ? title : `${title}.md`;
}

export function hasTitle(docs: WorkspaceDoc[], title: string): boolean {
  const wanted = title.toLowerCase();
  return docs.some((doc) => titleOf(doc).toLowerCase() === wanted);
}

/** The title, numbered before its extension when another document has it. */
export function uniqueDocTitle(docs: WorkspaceDoc[], title: string): string {
  const point = title.lastIndexOf(".");
  const baseEnd = point > 0 ? point : title.length;
  let unique = title;
  for (let n = 2; hasTitle(docs, unique); n += 1) {
    unique = `${title.slice(0, baseEnd)} ${n}${title.slice(baseEnd)}`;
  }
  return unique;
}

export function createWorkspaceDoc(
  title: string,
  kind: DocKind,
  project?: Pick<Project, "title" | "premise" | "volumes">,
  updatedAt = new Date().toISOString(),
): WorkspaceDoc {
  return { id: newDocId(), title, kind, content: docStarter(kind, project), updatedAt };
}

export function patchDocInList(
  docs: WorkspaceDoc[],
  id: string,
  patch: Partial<Pick<WorkspaceDoc, "title" | "kind" | "content">>,
  updatedAt = new Date().toISOString(),
): WorkspaceDoc[] {
  const place = docs.findIndex((doc) => doc.id === id);
  const doc = docs[place];
  if (!doc) return docs;
  const patched = { ...doc, ...patch, updatedAt };
  const fields = ["title", "kind", "content", "updatedAt"] as const;
  if (fields.every((field) => patched[field] === doc[field])) return docs;
  return docs.with(place, patched);
}

export function removeDocFromList(docs: WorkspaceDoc[], id: string): WorkspaceDoc[] {
  const rest = docs.filter((doc) => doc.id !== id);
  return rest.length === docs.length ? docs : rest;
}

/** In the stored order; of a document in both lists the local one counts, and local ones come last. */
export function mergeDocsForSave(
  local: WorkspaceDoc[],
  stored: WorkspaceDoc[] = [],
): WorkspaceDoc[] {
  if (stored.length === 0) return local;
  const rest = new Set(local);
  const merged = stored.map((doc) => {
    const mine = [...rest].find(({ id }) => id === doc.id);
    if (mine) rest.delete(mine);
    return mine ?? doc;
  });
  return [...merged, ...rest];
}

/** By title or by the name of the kind. */
export function filterDocs(docs: WorkspaceDoc[], query: string): WorkspaceDoc[] {
  const wanted = query.trim().toLowerCase();
  if (!wanted) return docs;
  return docs.filter((doc) =>
    [titleOf(doc), DOC_KIND_META[kindOf(doc)].label].some((text) =>
      text.toLowerCase().includes(wanted),
    ),
  );
}

/** The one that a pane opens by itself. */
export function firstDoc(docs: WorkspaceDoc[]): WorkspaceDoc | undefined {
  return docs.find(({ kind }) => kind === "story") ?? docs[0];
}

export function countDocLines(text: string): number {
  let lines = text ? 1 : 0;
  for (let place = text.indexOf("\n"); place >= 0; place = text.indexOf("\n", place + 1)) {
    lines += 1;
  }
  return lines;
}
