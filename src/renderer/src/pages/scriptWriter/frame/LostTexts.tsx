import { clipLine } from "../../../../../shared/text.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { lengthText } from "../../../text/format.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { useTypedRewrites } from "../dialogue/dialogueWork.ts";
import { useTypedTexts } from "../scriptTexts.ts";
import { isShownIn } from "../writerPanel.ts";

/** What was typed for a chapter that has gone from the work: no panel shows it any more. */
export function LostTexts({ project }: { project: Project }) {
  const lost = [...useTypedTexts(), ...useTypedRewrites()].find(
    ({ key }) => key.startsWith(`${project.id}/`) && !isShownIn(project, key),
  );
  if (!lost) return null;
  const { text, drop } = lost;
  return (
    <Notice
      tone="warning"
      title="有一份文字不属于现在的任何一集，还留着："
      action={
        <>
          <Button size="sm" onClick={() => copyAndTell(text, "文字已复制", "复制失败")}>
            复制
          </Button>
          <Button size="sm" variant="quiet" onClick={drop}>
            不用了
          </Button>
        </>
      }
    >
      {clipLine(text, 60)}（{lengthText(text)}）
    </Notice>
  );
}
