import { MapPin } from "lucide-react";
import type { WorldbookEntry } from "../../../../../shared/types/project.ts";
import type { EntryKind } from "../../../../../shared/work/addedEntry.ts";
import { AssetCard, AssetFact, AssetText } from "../../../assets/AssetCard.tsx";
import { RemoveEntryButton } from "../../../assets/RemoveEntryButton.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import type { AggregatedScene } from "./aggregateScenes.ts";
import styles from "./entryCards.module.css";

export function SceneCard({ scene }: { scene: AggregatedScene }) {
  const { title, timeOfDay, location, synopsis, count, characterNames, chapterTitles } = scene;
  return (
    <AssetCard name={title} badge={<Badge>{timeOfDay || "时间待定"}</Badge>}>
      <p className={styles.place}>
        <MapPin size={14} aria-hidden />
        <span>{location}</span>
        <Badge soft tone="secondary">
          出现 {count} 次
        </Badge>
      </p>
      <AssetText text={synopsis} lines={3} empty="（暂无场景梗概）" />
      <div>
        {characterNames.length > 0 && <AssetFact>角色：{characterNames.join(" / ")}</AssetFact>}
        <p className={styles.chapters}>出现在：{chapterTitles.join("、")}</p>
      </div>
    </AssetCard>
  );
}

export function EntryCard({
  projectId,
  entry,
  kind,
}: {
  projectId: string;
  entry: WorldbookEntry;
  kind: EntryKind;
}) {
  return (
    <AssetCard
      name={entry.key}
      badge={
        <>
          <Badge>{kind}</Badge>
          <RemoveEntryButton projectId={projectId} entry={entry} />
        </>
      }
    >
      <AssetText text={entry.content} lines={3} empty="（暂无描述）" />
    </AssetCard>
  );
}
