import type { Missing } from "./useMissing.tsx";

/** Names the fields of a form that are still blank, by their labels. */
export function unfilled(fields: Readonly<Record<string, string>>): Missing {
  const names = Object.keys(fields).filter((name) => !fields[name]?.trim());
  return names.length > 0 && `还没填写：${names.join("、")}`;
}
