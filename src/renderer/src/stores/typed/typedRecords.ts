import { randomCharacters } from "../../../../shared/randomCharacters.ts";
import type { Project, TypedText } from "../../../../shared/types/project.ts";
import type { WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { api } from "../../api/bridge.ts";
import { localDate } from "../../text/format.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { type EditableField, useProjects } from "../projects/projects.ts";
import type { TypedPlace } from "../projects/valueSaver.ts";
import { type Change, changeAgain, changeOf, newerText } from "./recordChange.ts";
import { typedUnder, writeTyped } from "./typedPlaces.ts";

// Works save themselves. What is typed between two saves lies here until the next one is done; after a
// run that ended before that, it is written into the work before any page shows it.

export type ChapterTyping = TypedText & { projectId: string };

export interface FieldTyping {
  projectId: string;
  field: EditableField;
  change: Change;
}

/** What an earlier run left, and couldn't be written yet, isn't written over. */
const RUN = randomCharacters(8);
const CHAPTERS = "chapters";
const FIELDS = "fields";

const chapterPlace = ({ projectId, chapterId }: ChapterTyping) =>
  `${CHAPTERS}/${projectId}/${chapterId}/${RUN}`;

export const typedChapters: TypedPlace<ChapterTyping> & TextSaver = {
  savedAs: CHAPTERS,
  write: (typed) => void writeTyped(chapterPlace(typed), typed),
  forget: (typed) => void writeTyped(chapterPlace(typed), null),
};

const fieldPlace = (projectId: string, field: EditableField) =>
  `${FIELDS}/${projectId}/${field}/${RUN}`;

export const writeTypedField = (typed: FieldTyping) =>
  void writeTyped(fieldPlace(typed.projectId, typed.field), typed);
export const forgetTypedField = (projectId: string, field: EditableField) =>
  void writeTyped(fieldPlace(projectId, field), null);

/**
 * Writes into the works what an earlier run couldn't save there. One that fails waits for the next start, and
 * so does one whose work isn't there: the creator may mend its file, a sync program bring it back.
 */
export async function putTypedBack(): Promise<void> {
  const put = async <T extends { projectId: string }>(
    name: string,
    write: (typed: T, project: Project) => Promise<unknown>,
  ) => {
    for (const [place, value] of Object.entries(typedUnder(name))) {
      try {
        const typed = value as T;
        const project = await api.projects.get(typed.projectId);
        if (!project) continue;
        await write(typed, project);
        await writeTyped(`${name}/${place}`, null);
      } catch (error) {
        console.error("[typed]", error);
      }
    }
  };
  await put(CHAPTERS, putChapterBack);
  await put(FIELDS, (typed: FieldTyping) => changeFieldAgain(typed));
}

async function putChapterBack(
  { projectId, ...typed }: ChapterTyping,
  project: Project,
): Promise<void> {
  const { chapterId, text, over } = typed;
  const chapters = project.volumes.flatMap((volume) => volume.chapters);
  const stored = chapters.find(({ id }) => id === chapterId)?.content;
  const isWrittenOn = stored !== undefined && newerText(stored, text) === text;
  if (stored === text) return;
  if (stored === undefined || stored === over || isWrittenOn) {
    await api.projects.saveText(projectId, typed);
    return;
  }
  // Another text was stored since: that one stays, and the typed one is offered beside it.
  const keptId = await api.projects.putText(projectId, { chapterId, text });
  if (keptId) await api.projects.takeKeptText(projectId, chapterId, keptId);
}

/**
 * Makes the change in the field as it is stored now. `edited` is the field's value on a page on which it is
 * being edited: what stands there then counts.
 */
export async function changeFieldAgain(
  { projectId, field, change }: FieldTyping,
  edited?: unknown,
): Promise<void> {
  await useProjects.getState().editProject(projectId, (project) => {
    const { value, beside } = changeAgain(project[field], change, edited);
    if (beside.length === 0 && !changeOf(project[field], value)) return null;
    const fields: Partial<Project> = { [field]: value };
    if (beside.length === 0) return fields;
    const docs = fields.docs ?? project.docs ?? [];
    return {
      ...fields,
      docs: [...docs, docOf(beside, edited ? "别处写下的文字" : "没有存上的文字")],
    };
  });
}

function docOf(texts: string[], name: string): WorkspaceDoc {
  const updatedAt = new Date().toISOString();
  const title = `${name} ${localDate(updatedAt)}.md`;
  return {
    id: `doc-${randomCharacters(10)}`,
    title,
    kind: "note",
    content: texts.join("\n\n"),
    updatedAt,
  };
}
