import { Check, Copy } from "lucide-react";
import { copyAndTell } from "../stores/ui/copyAndTell.ts";
import { Button } from "../widgets/Button.tsx";
import { useMoment } from "../widgets/useMoment.ts";

interface CopyButtonProps {
  text: string;
  /** Told once it is copied. */
  done: string;
}

/** Copies a reply and shows for a moment that it did; with a key for each run, it forgets the last one. */
export function CopyButton({ text, done }: CopyButtonProps) {
  const [isCopied, setIsCopied] = useMoment(2000);

  async function copy() {
    setIsCopied(await copyAndTell(text, done));
  }

  return (
    <Button
      size="sm"
      variant="quiet"
      icon={isCopied ? <Check /> : <Copy />}
      disabled={!text.trim()}
      onClick={copy}
    >
      {isCopied ? "已复制" : "复制"}
    </Button>
  );
}
