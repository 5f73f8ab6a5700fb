import type { ComponentProps } from "react";
import { classNames } from "./classNames.ts";
import { useFieldProps } from "./Field.tsx";
import styles from "./TextField.module.css";

export interface TextFieldProps extends Omit<ComponentProps<"input">, "value" | "onChange"> {
  value: string;
  onChange: (text: string) => void;
}

export function TextField({ value, onChange, className, ...rest }: TextFieldProps) {
  return (
    <input
      type="text"
      {...useFieldProps()}
      {...rest}
      className={classNames(styles.control, className)}
      value={value}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}

export interface TextAreaProps extends Omit<ComponentProps<"textarea">, "value" | "onChange"> {
  value: string;
  onChange: (text: string) => void;
}

export function TextArea({ value, onChange, className, ...rest }: TextAreaProps) {
  return (
    <textarea
      rows={3}
      {...useFieldProps()}
      {...rest}
      className={classNames(styles.control, styles.area, className)}
      value={value}
      onChange={(event) => onChange(event.target.value)}
    />
  );
}
