import { CircleStop } from "lucide-react";
import { PAGE_LABEL } from "../shell/pageLabels.ts";
import { useToast } from "../stores/ui/ui.ts";
import { Button } from "../widgets/Button.tsx";
import type { SessionPromptHandle } from "./useSessionPrompt.ts";

interface StopButtonProps {
  prompt: SessionPromptHandle;
  size?: "sm";
}

/** Ends the reply under way; nothing while none is. */
export function StopButton({ prompt, size }: StopButtonProps) {
  const { isRunning, reply, text, stop } = prompt;
  const toast = useToast();
  if (!isRunning) return null;

  async function stopAndTell() {
    if ((await stop()) && reply && text)
      toast(`已停止，写了一半的这一稿留在「${PAGE_LABEL.chat}」里`);
  }

  return (
    <Button
      size={size}
      icon={<CircleStop />}
      title="停止生成，已写出的部分会留下"
      onClick={stopAndTell}
    >
      停止
    </Button>
  );
}
