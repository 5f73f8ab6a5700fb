import { Feather } from "lucide-react";
import { go } from "../../../shell/router.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { toWorkMode } from "../useScriptWriter.ts";

/** Stands above the panels in free mode. */
export function FreeModeBanner() {
  const hasWorks = useProjects(({ briefs }) => briefs.length > 0);
  return (
    <Notice
      tone="primary"
      icon={<Feather aria-hidden />}
      title="自由剧本模式"
      action={
        <>
          <Button size="sm" onClick={go.projects}>
            新建作品
          </Button>
          {hasWorks && (
            <Button size="sm" onClick={toWorkMode}>
              作品模式
            </Button>
          )}
        </>
      }
    >
      不写回作品：诊断、大纲、人物、对白四个 AI 工具可直接使用；拆场与分镜需要先选择作品。
    </Notice>
  );
}
