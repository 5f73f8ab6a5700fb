import type { ReactNode } from "react";
import { Chip } from "../../../../widgets/Chip.tsx";
import { classNames } from "../../../../widgets/classNames.ts";
import { Field } from "../../../../widgets/Field.tsx";
import { Select } from "../../../../widgets/Select.tsx";
import type { NodeSettingRow } from "./nodeSettingRows.ts";
import styles from "./SettingsRow.module.css";

export function SettingsRow({
  label,
  hint,
  half = false,
  children,
}: {
  label: string;
  hint?: string;
  half?: boolean;
  children: ReactNode;
}) {
  return (
    <div className={classNames(styles.row, half && styles.half)}>
      <Field label={label} aside={hint}>
        {children}
      </Field>
    </div>
  );
}

interface ChoiceProps extends Pick<NodeSettingRow, "name" | "options" | "textOf"> {
  value: string | number | undefined;
  onChange: (option: string | number) => void;
}

export function ChipGroup({ name, options, textOf = String, value, onChange }: ChoiceProps) {
  return (
    <fieldset className={styles.chips} aria-label={name}>
      {options.map((option) => (
        <Chip key={option} size="sm" pressed={option === value} onClick={() => onChange(option)}>
          {textOf(option)}
        </Chip>
      ))}
    </fieldset>
  );
}

export function SelectGroup({ name, options, textOf = String, value, onChange }: ChoiceProps) {
  return (
    <Select
      size="sm"
      aria-label={name}
      value={String(value)}
      options={options.map((option) => ({ value: String(option), label: textOf(option) }))}
      onChange={(text) => {
        // Numbers stay numbers.
        const option = options.find((candidate) => String(candidate) === text);
        if (option !== undefined) onChange(option);
      }}
    />
  );
}
