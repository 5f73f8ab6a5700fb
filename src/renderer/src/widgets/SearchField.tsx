import { Search, X } from "lucide-react";
import { useRef } from "react";
import { IconButton } from "./IconButton.tsx";
import styles from "./SearchField.module.css";
import { TextField } from "./TextField.tsx";

export function SearchField({
  value,
  onChange,
  onEnter,
  onClear,
  label,
  placeholder,
}: {
  value: string;
  onChange: (text: string) => void;
  onEnter?: () => void;
  /** Empties the field; without it there is no button for that. */
  onClear?: () => void;
  label: string;
  placeholder: string;
}) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <div className={styles.box}>
      <Search className={styles.mark} aria-hidden />
      <TextField
        ref={field}
        aria-label={label}
        placeholder={placeholder}
        spellCheck={false}
        value={value}
        onChange={onChange}
        onKeyDown={({ key, nativeEvent }) => {
          // Enter may only take a word from the input method.
          if (key === "Enter" && !nativeEvent.isComposing) onEnter?.();
        }}
      />
      {onClear && value !== "" && (
        <IconButton
          className={styles.clear}
          size="sm"
          icon={<X />}
          label="清空搜索"
          title="清空"
          onClick={() => {
            onClear();
            field.current?.focus();
          }}
        />
      )}
    </div>
  );
}
