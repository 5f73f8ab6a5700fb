import { ChevronDown } from "lucide-react";
import type { ComponentProps } from "react";
import { classNames } from "./classNames.ts";
import { useFieldProps } from "./Field.tsx";
import styles from "./Select.module.css";

export interface SelectOption<V extends string> {
  value: V;
  label: string;
  disabled?: boolean;
}

export interface SelectProps<V extends string>
  extends Omit<ComponentProps<"select">, "value" | "onChange" | "size" | "children"> {
  value: V;
  options: readonly SelectOption<V>[];
  onChange: (value: V) => void;
  size?: "md" | "sm";
}

export function Select<V extends string>({
  value,
  options,
  onChange,
  size = "md",
  className,
  ...rest
}: SelectProps<V>) {
  return (
    <span className={classNames(styles.box, styles[size], className)}>
      <select
        {...useFieldProps()}
        {...rest}
        value={value}
        onChange={(event) => onChange(event.target.value as V)}
      >
        {options.map((option) => (
          <option key={option.value} value={option.value} disabled={option.disabled}>
            {option.label}
          </option>
        ))}
      </select>
      <ChevronDown aria-hidden />
    </span>
  );
}
