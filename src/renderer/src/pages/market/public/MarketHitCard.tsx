/*
 * Draws one search hit of the market as a catalog card. The installed flag decides both the badge
 * and the action: installed skills offer their details, others an install button. Opening the card
 * itself leads to the details in either case.
 */
import { Download, Star } from "lucide-react";
import type { SkillSearchHit } from "../../../../../shared/types/skills.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { CatalogCard } from "../../../widgets/CatalogCard.tsx";
import { InstalledBadge } from "../../../widgets/MarketBadges.tsx";
import { NameGlyph } from "../../../widgets/NameGlyph.tsx";
import styles from "./MarketHitCard.module.css";
import { isCurated } from "./marketView.ts";
import { ownerLine } from "./ownerLine.ts";

export function MarketHitCard({
  hit,
  rank,
  installing,
  onInstall,
  onOpen,
}: {
  hit: SkillSearchHit;
  /** The place in the list, from 1. */
  rank: number;
  /**
   * Whether this hit's install is running; it matters only while the hit is not installed, as the
   * other button has no busy state.
   */
  installing: boolean;
  onInstall: () => void;
  onOpen: () => void;
}) {
  const { name, namespace, version, description, installed } = hit;
  // Decides both the gold badge and the card's featured look, so the two cannot disagree.
  const curated = isCurated(hit);
  // The place is shown with at least two digits, so 3 becomes "03" and 100 stays "100".
  // CatalogCard gets it counted from 0 instead, so the first hit passes 0.
  return (
    <CatalogCard
      glyph={
        <>
          <span className={styles.rank}>{String(rank).padStart(2, "0")}</span>
          <NameGlyph name={name} />
        </>
      }
      name={name}
      byline={ownerLine(namespace, version)}
      kind={
        curated && (
          <Badge soft tone="gold" icon={<Star />}>
            创作者精选
          </Badge>
        )
      }
      desc={description}
      facts={
        installed ? (
          <InstalledBadge />
        ) : (
          <Badge soft icon={<Download />}>
            未安装
          </Badge>
        )
      }
      action={
        installed ? (
          <Button size="sm" variant="quiet" onClick={onOpen}>
            查看详情
          </Button>
        ) : (
          <Button
            size="sm"
            icon={<Download />}
            busy={installing}
            busyText="安装中…"
            onClick={onInstall}
          >
            安装
          </Button>
        )
      }
      featured={curated}
      rank={rank - 1}
      onOpen={onOpen}
      openLabel={name}
    />
  );
}
