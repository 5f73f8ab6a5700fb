import { basename } from "node:path";
import { isRecord } from "../../../shared/isRecord.ts";
import { readAs } from "../../../shared/shape.ts";
import { type Project, project as projectShape } from "../../../shared/types/project.ts";
import { changedAt, type JsonFile, readJsonFile } from "../../base/files.ts";

type ProjectFile =
  | Exclude<JsonFile, { state: "read" }>
  /** `isMended`: the record isn't all that stands in the file. */
  | { state: "read"; project: Project; isMended: boolean };

/** What holds no project counts as damaged, too. */
export function readProjectFile(path: string, patienceMs?: number): ProjectFile {
  const file = readJsonFile(path, patienceMs);
  if (file.state !== "read") return file;
  const { value } = file;
  if (!isRecord(value) || !(value.id || value.volumes)) return { state: "damaged" };
  // A copied file holds the id of the first one, and is a work of its own.
  const id = basename(path, ".json");
  const read = readAs(projectShape, value.id === id ? value : { ...value, id }, changedAt(path));
  if (!read) return { state: "damaged" };
  return { state: "read", project: read.value, isMended: read.isMended };
}
