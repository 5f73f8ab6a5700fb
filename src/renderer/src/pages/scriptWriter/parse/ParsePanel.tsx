import { SideColumn } from "../../../widgets/SideColumn.tsx";
import { FreeModeNotice } from "../frame/FreeModeNotice.tsx";
import { NoChapterNotice } from "../frame/NoChapterNotice.tsx";
import type { WriterPanelProps } from "../writerPanel.ts";
import { SceneColumn } from "./SceneColumn.tsx";
import { ScriptCard } from "./ScriptCard.tsx";

/** Brings the script of a chapter in and has it split into scenes. */
export function ParsePanel({ project, chapter }: WriterPanelProps) {
  if (!project) return <FreeModeNotice step="parse" />;
  if (!chapter) {
    return (
      <NoChapterNotice desc="先到「大纲与分集」生成卷章结构，或到作品页新建一集，再回来解析剧本。" />
    );
  }
  return (
    <SideColumn side={<SceneColumn project={project} chapter={chapter} />}>
      <ScriptCard project={project} chapter={chapter} />
    </SideColumn>
  );
}
