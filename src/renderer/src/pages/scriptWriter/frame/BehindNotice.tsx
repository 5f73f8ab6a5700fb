import { Button } from "../../../widgets/Button.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import type { ScriptText } from "../scriptTexts.ts";

/** Stands above a typed script while the chapter has got another text. */
export function BehindNotice({ script }: { script: ScriptText }) {
  if (!script.isBehind) return null;
  return (
    <Notice
      tone="warning"
      action={
        <Button size="sm" onClick={script.readStored}>
          换成现在的正文
        </Button>
      }
    >
      本集正文在别处更新过，这里还是你改过的这一份。
    </Notice>
  );
}
