import type { ComponentProps, CSSProperties } from "react";
import { classNames } from "./classNames.ts";
import { useFieldProps } from "./Field.tsx";
import styles from "./Slider.module.css";

export interface SliderProps extends Omit<ComponentProps<"input">, "type" | "value" | "onChange"> {
  value: number;
  min: number;
  max: number;
  onChange: (value: number) => void;
}

export function Slider({ value, min, max, onChange, className, ...rest }: SliderProps) {
  const share = Math.min(1, Math.max(0, (value - min) / (max - min)));
  return (
    <input
      {...useFieldProps()}
      {...rest}
      type="range"
      className={classNames(styles.slider, className)}
      style={{ "--share": share } as CSSProperties}
      min={min}
      max={max}
      value={value}
      onChange={(event) => onChange(event.target.valueAsNumber)}
    />
  );
}
