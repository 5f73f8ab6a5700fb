import { ListTree } from "lucide-react";
import { go } from "../../../shell/router.ts";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { showStep } from "../useScriptWriter.ts";

/** Stands in place of a step that works on a chapter, in a work that has none. */
export function NoChapterNotice({ desc }: { desc: string }) {
  return (
    <EmptyCard
      icon={<ListTree aria-hidden />}
      title="这部作品还没有集 / 章"
      desc={desc}
      action={
        <>
          <Button variant="primary" onClick={() => showStep("outline")}>
            去大纲与分集
          </Button>
          <Button onClick={go.projects}>去作品页</Button>
        </>
      }
    />
  );
}
