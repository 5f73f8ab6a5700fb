import { RotateCw } from "lucide-react";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import type { ProductForm } from "./briefs.ts";
import type { Wizard } from "./wizard.ts";

/** What a wizard has written, first the text and then the storyboard made from it. */
export type Writings = readonly [text: Writing, board: Writing];

interface Writing {
  prompt: SessionPromptHandle;
  onWrite: () => void;
}

interface OutdatedProductProps<Form> {
  wizard: Wizard<Form>;
  writings: Writings;
}

/** Above a reply that was written before the creator changed the product in the form, or went on to another. */
export function OutdatedProduct<Form extends ProductForm>({
  wizard,
  writings: [text, board],
}: OutdatedProductProps<Form>) {
  const { step, form } = wizard.use();
  const { reply } = (step === 3 ? board : text).prompt;
  const isWriting = text.prompt.isRunning || board.prompt.isRunning;
  if (step === 1 || isWriting) return null;
  const changes = wizard.changesSince(reply);
  if (changes.length === 0) return null;
  // A storyboard made from an outdated text is no newer than that.
  const first = wizard.changesSince(text.prompt.reply).length > 0 ? text : board;
  const name = wizard.briefOf(reply).form.productName.trim() || "未命名";
  const newName = form.productName.trim() || "未命名";
  return (
    <Notice
      tone="warning"
      action={
        <Button size="sm" icon={<RotateCw />} onClick={first.onWrite}>
          重新生成
        </Button>
      }
    >
      {name === newName
        ? `你改过${changes.join("、")}，文字里可能还是原来的。`
        : `这里写的是「${name}」，表单里现在是「${newName}」。`}
    </Notice>
  );
}
