/*
 * Shows the prompt box that both video channels use, with its way back above it. Text and handlers
 * come from the prompt object that the panel creates once, so typing in one channel shows in the
 * other.
 */
import { Undo2 } from "lucide-react";
import { FieldWayBack } from "../../../studio/FieldWayBack.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { TextArea } from "../../../widgets/TextField.tsx";
import { typedPrompts, type useVideoPrompt } from "./useVideoPrompt.ts";
import type { LinkedShot } from "./VideoGenPanel.tsx";

export interface PromptProps {
  /** The box is the same in both channels. */
  prompt: ReturnType<typeof useVideoPrompt>;
  /**
   * Without a shot there is no prompt to return to, so the button for it isn't offered.
   */
  shot?: LinkedShot;
}

export function PromptField({
  prompt,
  shot,
  placeholder,
  hint,
}: PromptProps & { placeholder: string; hint?: string }) {
  // The button also needs isTyped: it appears only while typed text stands in the box.
  return (
    <>
      <FieldWayBack {...prompt.wayBack} />
      <Field
        label="提示词"
        hint={hint}
        aside={
          shot &&
          prompt.isTyped && (
            <Button size="sm" variant="quiet" icon={<Undo2 />} onClick={prompt.readShot}>
              换回镜头提示词
            </Button>
          )
        }
      >
        <TextArea
          savedBy={typedPrompts}
          rows={4}
          placeholder={placeholder}
          value={prompt.text}
          onChange={prompt.change}
        />
      </Field>
    </>
  );
}
