import { WandSparkles } from "lucide-react";
import { PromptButton } from "../../studio/PromptButton.tsx";
import { comeSoFar } from "../../studio/reply.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Card } from "../../widgets/Card.tsx";
import styles from "./NextStep.module.css";

/** The way on from a reply: what comes next, and the button that has it written. */
export function NextStep({
  title,
  desc,
  action,
  prompt,
  onWrite,
}: {
  title?: string;
  desc: string;
  action: string;
  prompt: SessionPromptHandle;
  onWrite: () => void;
}) {
  return (
    <Card className={styles.next}>
      <div>
        {title && <b>{title}</b>}
        <p>{(prompt.isRunning && comeSoFar(prompt.text)) || desc}</p>
      </div>
      <PromptButton
        icon={<WandSparkles />}
        prompt={prompt}
        busyText={title && "正在拆分镜…"}
        onClick={onWrite}
      >
        {action}
      </PromptButton>
    </Card>
  );
}
