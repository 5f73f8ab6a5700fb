const LARGEST_BYTES = 2 * 1024 * 1024;

/** What the file chooser offers. */
export const SCRIPT_FILE_TYPES = ".txt,.md,.markdown,text/plain";

/** Why a file can't be loaded; null when it can. */
export function refusalOf({ name, size }: Pick<File, "name" | "size">): string | null {
  if (/\.docx$/i.test(name)) {
    return ".docx 暂不支持直接解析：请在 Word 中另存为 .txt 后再上传";
  }
  if (!/\.(txt|md|markdown|text)$/i.test(name)) return "仅支持 .txt / .md 文本文件";
  if (size > LARGEST_BYTES) return "文件过大（>2MB），请先拆分后再上传或直接粘贴部分内容";
  return null;
}

export const NO_SCRIPT_IN_FILE =
  "这个文件是空的，或编码认不出来：请把剧本另存为 UTF-8 编码的 .txt 后再选择";

/** A text in an unmarked wide encoding, or no text at all, comes with NUL characters. */
export const hasScript = (text: string) => text.trim() !== "" && !text.includes("\0");
