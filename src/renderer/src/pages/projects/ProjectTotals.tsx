import { Sparkles } from "lucide-react";
import { PROJECT_KIND_META, PROJECT_KINDS } from "../../../../shared/kinds.ts";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import { ContextPanel } from "../../shell/ContextPanel.tsx";
import { compactNum } from "../../text/format.ts";
import { Card } from "../../widgets/Card.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import styles from "./ProjectTotals.module.css";

export function ProjectTotals({
  briefs,
  isUnknown,
}: {
  briefs: readonly ProjectBrief[];
  /** Nobody knows yet which works there are. */
  isUnknown: boolean;
}) {
  const sum = (field: "chapterCount" | "wordCount") =>
    briefs.reduce((total, brief) => total + brief[field], 0);
  const totals = [
    { label: "作品", value: briefs.length },
    { label: "章节 / 集", value: sum("chapterCount") },
    { label: "累计字数", value: compactNum(sum("wordCount")) },
  ];
  return (
    <ContextPanel title="创作概览">
      <Card className={styles.card}>
        <h3>
          <Sparkles size={15} aria-hidden />
          体裁说明
        </h3>
        {PROJECT_KINDS.map((kind) => (
          <div key={kind}>
            <KindBadge kind={kind} plain />
            <p>{PROJECT_KIND_META[kind].desc}</p>
          </div>
        ))}
      </Card>
      <Card className={styles.card}>
        <h3>合计</h3>
        <dl className={styles.totals}>
          {totals.map(({ label, value }) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{isUnknown ? "…" : value}</dd>
            </div>
          ))}
        </dl>
      </Card>
      <Card className={styles.card}>
        <h3>提示</h3>
        <p>
          工坊内可随时执行「一键生成大纲 / 角色卡 / 世界观」，生成物全部留痕，可回溯到具体 prompt
          与模型。
        </p>
      </Card>
    </ContextPanel>
  );
}
