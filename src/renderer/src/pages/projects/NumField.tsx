import { Field } from "../../widgets/Field.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { readNumber } from "./wizardForm.ts";

export interface NumFieldProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange: (value: number) => void;
}

/** A whole number that never leaves its range, not even while it is typed. */
export function NumField({ label, value, min, max, step = 1, onChange }: NumFieldProps) {
  return (
    <Field label={label}>
      <TextField
        type="number"
        value={String(value)}
        min={min}
        max={max}
        step={step}
        onChange={(text) => {
          const number = readNumber(text, min, max);
          if (number !== null) onChange(number);
        }}
      />
    </Field>
  );
}
