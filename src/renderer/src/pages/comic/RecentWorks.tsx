import { FolderOpen } from "lucide-react";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { go } from "../../shell/router.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Button } from "../../widgets/Button.tsx";
import { projectKindTone } from "../../widgets/kindTone.ts";
import { Row } from "../../widgets/Row.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { ToneDot } from "../../widgets/ToneDot.tsx";
import { useComicStudio } from "./comicStudio.ts";
import styles from "./recentCards.module.css";

const RECENT = 5;

export function RecentWorks({ shownId }: { shownId: string }) {
  const { briefs, choose } = useComicStudio();
  const timeAgo = useTimeAgo();
  return (
    <TitledCard
      icon={<FolderOpen aria-hidden />}
      title="最近作品"
      action={
        <Button size="sm" variant="quiet" onClick={go.projects}>
          全部作品
        </Button>
      }
    >
      {briefs.length === 0 && <p className={styles.none}>还没有作品。</p>}
      <div className={styles.rows}>
        {briefs.slice(0, RECENT).map(({ id, kind, title, chapterCount, updatedAt }) => (
          <Row
            key={id}
            icon={<ToneDot tone={projectKindTone(kind)} />}
            title={title}
            tooltip={title}
            detail={`${PROJECT_KIND_META[kind]?.label ?? kind} · ${chapterCount} 集 · ${timeAgo(updatedAt)}`}
            current={id === shownId}
            onPress={() => void choose(id)}
          />
        ))}
      </div>
    </TitledCard>
  );
}
