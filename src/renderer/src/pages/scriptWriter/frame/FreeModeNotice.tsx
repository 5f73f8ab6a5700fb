import { FolderPlus, LibraryBig } from "lucide-react";
import { go, type WriterStepId } from "../../../shell/router.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { toWorkMode } from "../useScriptWriter.ts";
import { stepOf } from "../writerSteps.ts";

/** Stands in free mode in place of a step that needs a work. */
export function FreeModeNotice({ step }: { step: WriterStepId }) {
  const hasWorks = useProjects(({ briefs }) => briefs.length > 0);
  return (
    <EmptyCard
      icon={<LibraryBig aria-hidden />}
      title={`「${stepOf(step).label}」需要作品数据`}
      desc="自由剧本模式不会写回作品，因此这一步需要先选择或新建一部短剧 / 漫剧。诊断、大纲、人物、对白四个 AI 工具在自由模式下可直接使用。"
      action={
        <>
          {hasWorks && (
            <Button variant="primary" onClick={toWorkMode}>
              切换到作品模式
            </Button>
          )}
          <Button
            variant={hasWorks ? "plain" : "primary"}
            icon={<FolderPlus />}
            onClick={go.projects}
          >
            去新建作品
          </Button>
        </>
      }
    />
  );
}
