import { Plus, Trash2 } from "lucide-react";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { PasswordInput } from "../widgets/PasswordInput.tsx";
import { TextField } from "../widgets/TextField.tsx";
import type { HeaderRow } from "./connectorForm.ts";
import styles from "./HeaderRows.module.css";

export function HeaderRows({
  rows,
  onChange,
  onAdd,
}: {
  rows: HeaderRow[];
  onChange: (rows: HeaderRow[]) => void;
  onAdd: () => void;
}) {
  const change = (key: number, part: Partial<HeaderRow>) =>
    onChange(rows.map((row) => (row.key === key ? { ...row, ...part } : row)));
  return (
    <fieldset className={styles.headers} aria-label="请求头（Headers）">
      <div className={styles.head}>
        <span>请求头（Headers）</span>
        <Button size="sm" icon={<Plus />} onClick={onAdd}>
          添加一行
        </Button>
      </div>
      {rows.length === 0 && (
        <p className={styles.none}>未配置请求头；需要鉴权时添加如 Authorization: Bearer …</p>
      )}
      {rows.map(({ key, k, v }, place) => (
        <div key={key} className={styles.row}>
          <TextField
            code
            aria-label={`请求头名称 ${place + 1}`}
            placeholder="Header 名，如 Authorization"
            value={k}
            onChange={(name) => change(key, { k: name })}
          />
          <PasswordInput
            label={`请求头值 ${place + 1}`}
            placeholder="值，如 Bearer xxx"
            value={v}
            onChange={(value) => change(key, { v: value })}
          />
          <IconButton
            icon={<Trash2 />}
            tone="danger"
            label={`移除请求头 ${place + 1}`}
            title="移除"
            onClick={() => onChange(rows.filter((row) => row.key !== key))}
          />
        </div>
      ))}
    </fieldset>
  );
}
