import { Check, Copy } from "lucide-react";
import { copyAndTell } from "../stores/ui/copyAndTell.ts";
import { Button } from "../widgets/Button.tsx";
import { useMoment } from "../widgets/useMoment.ts";

/** Copies a reply and shows for a moment that it did; with a key for each run, it forgets the last one. */
export function CopyButton({ text, done }: { text: string; done: string }) {
  const [isCopied, setIsCopied] = useMoment(2000);
  return (
    <Button
      size="sm"
      variant="quiet"
      icon={isCopied ? <Check /> : <Copy />}
      disabled={!text.trim()}
      onClick={async () => setIsCopied(await copyAndTell(text, done))}
    >
      {isCopied ? "已复制" : "复制"}
    </Button>
  );
}
