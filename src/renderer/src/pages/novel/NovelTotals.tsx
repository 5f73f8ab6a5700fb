import { BookOpen, Layers, Link2, PenLine } from "lucide-react";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import { Totals } from "../../widgets/Totals.tsx";

const TOTALS = [
  { label: "小说作品", of: "长篇小说工程", icon: BookOpen, tone: "primary", count: () => 1 },
  {
    label: "总章节",
    of: "卷 / 章结构",
    icon: Layers,
    tone: "secondary",
    count: (novel: ProjectBrief) => novel.chapterCount,
  },
  {
    label: "总字数",
    of: "按章节正文统计",
    icon: PenLine,
    tone: "info",
    count: (novel: ProjectBrief) => novel.wordCount,
  },
  {
    label: "未回收伏笔",
    of: "来自连贯性台账",
    icon: Link2,
    tone: "gold",
    count: (novel: ProjectBrief) => novel.openEntryCount,
  },
] as const;

/** Sums over all novels; null until they are known. */
export function NovelTotals({ novels }: { novels: readonly ProjectBrief[] | null }) {
  const totals = TOTALS.map(({ count, ...total }) => ({
    ...total,
    value: novels?.reduce((sum, novel) => sum + count(novel), 0).toLocaleString() ?? "…",
  }));
  return <Totals label="小说统计" totals={totals} />;
}
