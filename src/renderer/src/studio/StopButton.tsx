import { CircleStop } from "lucide-react";
import { say } from "../stores/ui/said.ts";
import { Button } from "../widgets/Button.tsx";
import type { SessionPromptHandle } from "./useSessionPrompt.ts";

interface StopButtonProps {
  prompt: SessionPromptHandle;
  size?: "sm";
}

/** Ends the reply under way; nothing while none is. */
export function StopButton({ prompt, size }: StopButtonProps) {
  const { isRunning, stop } = prompt;
  if (!isRunning) return null;

  async function stopAndTell() {
    await stop();
    say("已停止");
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
