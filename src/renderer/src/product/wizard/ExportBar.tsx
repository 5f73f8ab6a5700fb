import { Download } from "lucide-react";
import { useState } from "react";
import { copyText } from "../../browser/clipboard.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { downloadTextFile } from "../exportFile.ts";
import styles from "./NextStep.module.css";

const FORMATS = {
  json: { name: "JSON", label: "导出 JSON", type: "application/json;charset=utf-8" },
  md: { name: "MD", label: "导出 Markdown", type: "text/markdown;charset=utf-8" },
};

export type ExportFormat = keyof typeof FORMATS;

interface ExportBarProps {
  title: string;
  desc: string;
  /** How the file's name begins. */
  fileName: string;
  build: (format: ExportFormat) => string;
}

/** Brings everything out of the program: as a file and on the clipboard. */
export function ExportBar({ title, desc, fileName, build }: ExportBarProps) {
  const [exporting, setExporting] = useState<ExportFormat | null>(null);
  const toast = useToast();

  async function exportAs(format: ExportFormat) {
    const { name, type } = FORMATS[format];
    setExporting(format);
    try {
      const text = build(format);
      const isCopied = await copyText(text);
      if (downloadTextFile(fileName, format, text, type)) {
        toast(`已导出 ${name}${isCopied ? " 并复制到剪贴板" : ""}`, "success");
      } else {
        toast("下载被拦截，已尝试复制到剪贴板");
      }
    } finally {
      setExporting(null);
    }
  }

  const button = (format: ExportFormat, variant: "plain" | "primary") => (
    <Button
      variant={variant}
      icon={<Download />}
      disabled={exporting !== null}
      busy={exporting === format}
      busyText="导出中…"
      onClick={() => void exportAs(format)}
    >
      {FORMATS[format].label}
    </Button>
  );

  return (
    <Card className={styles.next}>
      <div>
        <b>{title}</b>
        <p>{desc}</p>
      </div>
      <div className={styles.actions}>
        {button("json", "plain")}
        {button("md", "primary")}
      </div>
    </Card>
  );
}
