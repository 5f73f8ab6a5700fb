import { ArrowRight, Plus } from "lucide-react";
import { useEffect } from "react";
import type { ProjectBrief } from "../../../../../shared/types/project.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { useProjects } from "../../../stores/projects/projects.ts";
import { sortStudioBriefs } from "../../../stores/projects/studioBriefs.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Card } from "../../../widgets/Card.tsx";
import { CardGrid } from "../../../widgets/CardGrid.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { KindBadge } from "../../../widgets/KindBadge.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { chooseWork } from "../useScriptWriter.ts";
import styles from "./WriterProjectPicker.module.css";

/** The works to choose from, where the one asked for isn't there. */
export function WriterProjectPicker() {
  const { briefs, loadBriefs } = useProjects();
  useEffect(() => void loadBriefs(), [loadBriefs]);
  return (
    <Section
      title="选择要编剧的短剧 / 漫剧"
      aside={<span className={styles.faint}>共 {briefs.length} 部作品</span>}
    >
      <CardGrid>
        {sortStudioBriefs(briefs).map((brief) => (
          <WorkCard key={brief.id} brief={brief} />
        ))}
        <EmptyCard
          icon={<Plus aria-hidden />}
          title="新建一部作品"
          desc={`短剧 / 漫剧 / 长篇小说都可以，之后回到${PAGE_LABEL.scriptWriter}继续。`}
          action={
            <>
              去新建 <ArrowRight aria-hidden />
            </>
          }
          pressLabel="新建一部作品"
          onPress={go.projects}
        />
      </CardGrid>
    </Section>
  );
}

function WorkCard({ brief }: { brief: ProjectBrief }) {
  const timeAgo = useTimeAgo();
  const { id, kind, title, premise, chapterCount, wordCount, updatedAt } = brief;
  return (
    <Card
      className={styles.card}
      onPress={() => chooseWork(id)}
      pressLabel={`开始编剧《${title}》`}
    >
      <div className={styles.faint}>
        <KindBadge kind={kind} />
        {chapterCount} 集 · {wordCount.toLocaleString()} 字
      </div>
      <h3 title={title}>{title}</h3>
      <p>{premise || "（暂无设定）"}</p>
      <div className={styles.faint}>
        <span className={styles.enter}>
          开始编剧 <ArrowRight size={14} aria-hidden />
        </span>
        {timeAgo(updatedAt)}
      </div>
    </Card>
  );
}
