import { Eye, EyeOff } from "lucide-react";
import { useRef, useState } from "react";
import { IconButton } from "./IconButton.tsx";
import styles from "./PasswordInput.module.css";
import { TextField } from "./TextField.tsx";

export interface PasswordInputProps {
  id?: string;
  /** The accessible name; inside a Field the field's label is it. */
  label?: string;
  value: string;
  placeholder?: string;
  onChange: (text: string) => void;
}

export function PasswordInput({ id, label, value, placeholder, onChange }: PasswordInputProps) {
  const [shown, setShown] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className={styles.box}>
      <TextField
        {...(id && { id })}
        aria-label={label}
        ref={field}
        className={styles.field}
        type={shown ? "text" : "password"}
        value={value}
        placeholder={placeholder}
        autoComplete="off"
        spellCheck={false}
        onChange={onChange}
      />
      <IconButton
        className={styles.toggle}
        size="sm"
        icon={shown ? <EyeOff /> : <Eye />}
        label={shown ? "隐藏密钥" : "显示密钥"}
        onClick={() => {
          setShown(!shown);
          field.current?.focus();
        }}
      />
    </div>
  );
}
