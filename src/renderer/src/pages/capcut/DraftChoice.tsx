import { CAPCUT_TEXTS_AT_MOST } from "../../../../shared/capcutTexts.ts";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import type { CapcutChoice } from "../../../../shared/types/capcut.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { flattenChapters, nameOf } from "../../stores/projects/volumes.ts";
import { Field } from "../../widgets/Field.tsx";
import { FormRow } from "../../widgets/Form.tsx";
import { Select } from "../../widgets/Select.tsx";
import { partRange } from "./draftPreview.ts";

/** Which chapter goes into the draft, and which part of what is too long for one. */
export function DraftChoice({
  project,
  candidates,
  choice,
  onChoose,
}: {
  project: Project;
  candidates: number;
  choice: CapcutChoice;
  onChoose: (choice: CapcutChoice) => void;
}) {
  const { chapterId = "", part = 1 } = choice;
  const chapters = flattenChapters(project);
  const { unit } = PROJECT_KIND_META[project.kind];
  const parts = Array.from({ length: Math.ceil(candidates / CAPCUT_TEXTS_AT_MOST) }, (_, n) => ({
    value: String(n + 1),
    label: `第 ${partRange(n + 1, candidates)} 条`,
  }));
  if (chapters.length < 2 && parts.length < 2) return null;
  return (
    <FormRow>
      <Field label={`选择${unit}`}>
        <Select
          value={chapterId}
          options={[
            { value: "", label: `全部 ${chapters.length} ${unit}` },
            ...chapters.map(({ chapter }, place) => ({
              value: chapter.id,
              label: `${place + 1}. ${nameOf(chapter)}`,
            })),
          ]}
          onChange={(id) => onChoose(id ? { chapterId: id } : {})}
        />
      </Field>
      {parts.length > 1 && (
        <Field label="分段">
          <Select
            value={String(part)}
            options={parts}
            onChange={(next) => onChoose({ ...choice, part: Number(next) })}
          />
        </Field>
      )}
    </FormRow>
  );
}
