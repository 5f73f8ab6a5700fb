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

/** Above a reply that was written before the form told of another product, or otherwise of the same. */
export function OutdatedProduct<Form extends ProductForm>({
  wizard,
  writings: [text, board],
}: OutdatedProductProps<Form>) {
  const { step, form } = wizard.use();
  const { reply } = (step === 3 ? board : text).prompt;
  const isWriting = text.prompt.isRunning || board.prompt.isRunning;
  if (step === 1 || isWriting || !reply || !wizard.isOutdated(reply)) return null;
  // A storyboard made from an outdated text is no newer than that.
  const first = wizard.isOutdated(text.prompt.reply) ? text : board;
  const name = wizard.briefOf(reply).form.productName.trim() || "未命名";
  const newName = form.productName.trim() || "未命名";
  return (
    <Notice
      tone="warning"
      action={
        <>
          <Button size="sm" icon={<RotateCw />} onClick={first.onWrite}>
            重新生成
          </Button>
          <Button size="sm" onClick={() => wizard.takeForm(reply)}>
            沿用新值
          </Button>
        </>
      }
    >
      {name === newName
        ? `这里写的是「${name}」，之后你改过它的信息。`
        : `这里写的是「${name}」，表单里现在是「${newName}」。如果只是改了名，就沿用新值。`}
    </Notice>
  );
}
