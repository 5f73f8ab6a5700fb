import type { ReactNode } from "react";
import { Field } from "../../widgets/Field.tsx";
import { Slider } from "../../widgets/Slider.tsx";
import { useUnsavedValue } from "../../widgets/useUnsavedValue.ts";
import styles from "./SettingSlider.module.css";

export interface SettingSliderProps {
  label: ReactNode;
  name: string;
  value: number;
  min: number;
  max: number;
  step: number;
  decimals?: number;
  hint?: ReactNode;
  /** A promise while the value is being saved. */
  onChange: (value: number) => unknown;
}

export function SettingSlider({
  label,
  name,
  value,
  decimals = 0,
  hint,
  onChange,
  ...range
}: SettingSliderProps) {
  const [shown, change] = useUnsavedValue(value, onChange);
  return (
    <Field
      label={label}
      aside={<span className={styles.value}>{shown.toFixed(decimals)}</span>}
      hint={hint}
    >
      <Slider {...range} aria-label={name} value={shown} onChange={change} />
    </Field>
  );
}
