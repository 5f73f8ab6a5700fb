import { Button, type ButtonProps } from "../widgets/Button.tsx";
import { StopButton } from "./StopButton.tsx";
import type { SessionPromptHandle } from "./useSessionPrompt.ts";

interface PromptButtonProps extends Omit<ButtonProps, "busy" | "size"> {
  prompt: SessionPromptHandle;
}

/** Has the model write; while it does, the reply can be stopped beside it. */
export function PromptButton({ prompt, ...button }: PromptButtonProps) {
  return (
    <>
      <StopButton prompt={prompt} />
      <Button variant="primary" {...button} busy={prompt.isRunning} />
    </>
  );
}
