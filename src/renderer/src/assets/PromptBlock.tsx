import { Copy, ScanLine } from "lucide-react";
import { classNames } from "../widgets/classNames.ts";
import { IconButton } from "../widgets/IconButton.tsx";
import styles from "./PromptBlock.module.css";

/** An English prompt for an image tool. */
export function PromptBlock({
  prompt,
  onCopy,
  compact = false,
}: {
  prompt: string;
  onCopy: () => void;
  compact?: boolean;
}) {
  return (
    <div className={classNames(styles.block, compact && styles.compact)}>
      <div className={styles.head}>
        <ScanLine aria-hidden />
        EN · 生图提示词（占位）
        <IconButton size="sm" icon={<Copy />} label="复制提示词" onClick={onCopy} />
      </div>
      <p className={styles.prompt} lang="en" title={prompt}>
        {prompt}
      </p>
    </div>
  );
}
