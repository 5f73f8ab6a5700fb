import { ArrowRight, BookOpen, Lightbulb, Plus } from "lucide-react";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { workSize } from "../../text/format.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { CardGrid, SkeletonGrid } from "../../widgets/CardGrid.tsx";
import { EmptyState, FailedState } from "../../widgets/EmptyState.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import { Section } from "../../widgets/Section.tsx";
import { useLongList } from "../../widgets/useLongList.ts";
import styles from "./NovelList.module.css";

interface NovelListProps {
  /** The one changed last first. */
  novels: readonly ProjectBrief[];
  loading: boolean;
  /** There is no list at all. */
  failed: boolean;
  onRetry: () => void;
  onCreate: () => void;
}

export function NovelList({ novels, loading, failed, onRetry, onCreate }: NovelListProps) {
  const shown = useLongList(novels);
  return (
    <Section
      title="最近编辑"
      label="最近编辑的小说"
      aside={
        !failed &&
        !loading && <span className={styles.count}>共 {novels.length} 部 · 按更新时间排序</span>
      }
    >
      {loading ? (
        <SkeletonGrid cards={3} />
      ) : failed ? (
        <Card>
          <FailedState title="作品列表加载失败" onRetry={onRetry} />
        </Card>
      ) : novels.length === 0 ? (
        <Card>
          <EmptyState
            icon={<BookOpen size={24} />}
            title="还没有小说作品"
            desc={`直接新建一部小说，或先去「${PAGE_LABEL.idea}」用几个关键词把故事方向定下来，再落成作品。`}
            action={
              <>
                <Button icon={<Plus />} onClick={onCreate}>
                  新建小说
                </Button>
                <Button icon={<Lightbulb />} onClick={go.idea}>
                  去{PAGE_LABEL.idea}
                </Button>
              </>
            }
          />
        </Card>
      ) : (
        <CardGrid>
          {shown.map((novel) => (
            <NovelCard key={novel.id} novel={novel} />
          ))}
        </CardGrid>
      )}
    </Section>
  );
}

function NovelCard({ novel }: { novel: ProjectBrief }) {
  const timeAgo = useTimeAgo();
  const { id, kind, title, premise, updatedAt } = novel;
  const enter = `进入《${title}》工坊`;
  return (
    <Card className={styles.card} title={enter} onPress={() => go.workbench(id)} pressLabel={enter}>
      <div className={styles.top}>
        <KindBadge kind={kind} />
        {timeAgo(updatedAt)}
      </div>
      <h3 className={styles.title}>{title}</h3>
      <p className={styles.premise}>{premise || "（还没有一句话设定）"}</p>
      <div className={styles.foot}>
        {workSize(novel)}
        <span className={styles.enter}>
          进入工坊 <ArrowRight size={14} aria-hidden />
        </span>
      </div>
    </Card>
  );
}
