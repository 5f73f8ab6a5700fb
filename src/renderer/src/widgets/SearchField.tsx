import { Search, X } from "lucide-react";
import { useRef, useState } from "react";
import { IconButton } from "./IconButton.tsx";
import styles from "./SearchField.module.css";
import { TextField } from "./TextField.tsx";

/** Searches by whole words: what an input method hasn't turned into one yet stays in the field. */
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
  const [composed, setComposed] = useState<string | null>(null);
  return (
    <div className={styles.box}>
      <Search className={styles.mark} aria-hidden />
      <TextField
        ref={field}
        aria-label={label}
        placeholder={placeholder}
        spellCheck={false}
        value={composed ?? value}
        onChange={composed === null ? onChange : setComposed}
        onCompositionStart={() => setComposed(value)}
        onCompositionEnd={({ currentTarget }) => {
          setComposed(null);
          onChange(currentTarget.value);
        }}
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
