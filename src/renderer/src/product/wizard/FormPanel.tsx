import { Sparkles } from "lucide-react";
import type { ReactNode } from "react";
import { PromptButton } from "../../studio/PromptButton.tsx";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Form } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Section } from "../../widgets/Section.tsx";
import styles from "./FormPanel.module.css";

interface FormPanelProps {
  title: string;
  desc: string;
  isFilled: boolean;
  /** How the form stands, filled or not. */
  state: string;
  /** Beside the button. */
  hint: string;
  action: string;
  prompt: SessionPromptHandle;
  runningText: string;
  onWrite: () => void;
  /** The fields. */
  children: ReactNode;
}

/** A wizard's first step: what the model is told, and the button that has it write. */
export function FormPanel({
  title,
  desc,
  isFilled,
  state,
  hint,
  action,
  prompt,
  runningText,
  onWrite,
  children,
}: FormPanelProps) {
  return (
    <Section
      title={title}
      aside={
        <Badge soft tone={isFilled ? "success" : "neutral"}>
          {state}
        </Badge>
      }
      desc={desc}
    >
      <Card className={styles.card}>
        <Form>{children}</Form>
        <footer className={styles.foot}>
          <Note>{hint}</Note>
          <PromptButton
            icon={<Sparkles />}
            prompt={prompt}
            busyText={runningText}
            onClick={onWrite}
          >
            {action}
          </PromptButton>
        </footer>
      </Card>
    </Section>
  );
}
