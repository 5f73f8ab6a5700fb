/*
 * Shows a drawer for either a market skill or a local SKILL.md, with one shell for both. A market
 * detail takes precedence, then the local text, and with neither an empty state explains that
 * nothing came back. Both kinds of Markdown pass through withHeadAsCode before they are rendered.
 * The install button belongs to market skills that are not installed yet, so a local preview has
 * no footer.
 */
import { Clock, Download, Sparkles, Star } from "lucide-react";
import type { MarketSkillDetail } from "../../../../../shared/types/skills.ts";
import { compactNum, timeAgo } from "../../../text/format.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { BadgeRow, FactRow } from "../../../widgets/BadgeRow.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { DetailDrawer } from "../../../widgets/DetailDrawer.tsx";
import { DetailPart, Well } from "../../../widgets/DetailPart.tsx";
import { EmptyState } from "../../../widgets/EmptyState.tsx";
import { NameGlyph } from "../../../widgets/NameGlyph.tsx";
import { QuotedMarkdown } from "../QuotedMarkdown.tsx";
import { ownerLine } from "./ownerLine.ts";

/** A skill of the market, or the SKILL.md of a local one. */
export function MarketDetailDrawer({
  detail,
  loading = false,
  localPreview,
  localName = "",
  installing = false,
  onInstall,
  onClose,
}: {
  /**
   * Null and undefined are treated alike: no market detail is at hand.
   */
  detail?: MarketSkillDetail | null;
  loading?: boolean;
  /**
   * Used only when there is no detail. An empty text counts as none and leads to the empty state.
   */
  localPreview?: string;
  localName?: string;
  installing?: boolean;
  onInstall?: () => void;
  onClose: () => void;
}) {
  // The market's name wins; localName serves the local preview, and also a market skill whose
  // detail is missing.
  const name = detail?.name ?? localName;
  return (
    <DetailDrawer
      label={`技能详情 · ${name}`}
      loading={loading && "拉取市场详情…"}
      glyph={<NameGlyph name={name} size={44} />}
      name={name}
      byline={ownerLine(detail?.namespace, detail?.version)}
      footer={
        detail &&
        !detail.installed && (
          <Button
            variant="primary"
            icon={<Download />}
            busy={installing}
            busyText="安装中…"
            onClick={onInstall}
          >
            安装
          </Button>
        )
      }
      onClose={onClose}
    >
      {detail && <DetailBody detail={detail} />}
      {!detail && localPreview && (
        <DetailPart icon={<Sparkles aria-hidden />} title="SKILL.md 全文">
          <QuotedMarkdown text={withHeadAsCode(localPreview)} />
        </DetailPart>
      )}
      {!detail && !localPreview && (
        <EmptyState
          title="暂未获取到该技能详情"
          desc="第三方市场详情接口可能暂不可用，可直接尝试安装，或返回后重试。"
        />
      )}
    </DetailDrawer>
  );
}

/** Markdown takes a skill's front matter for a title. */
function withHeadAsCode(skillMd: string): string {
  // Turns "---\nname: a\n---" at the very start into a yaml block fenced with tildes, which
  // backticks inside cannot close. The lazy group ends at the first closing dashes, so later rules
  // in the text stay as they are. A text without such a head comes back unchanged.
  return skillMd.replace(/^---\r?\n(.*?)\r?\n---[^\n]*/s, "~~~yaml\n$1\n~~~");
}

function DetailBody({ detail }: { detail: MarketSkillDetail }) {
  const { tags, category, downloads, stars, updatedAt, description, readme } = detail;
  // Zero downloads or stars are still facts, hence the comparison with undefined; an empty date is
  // not. Without any fact the whole row is left out.
  const hasFacts = downloads !== undefined || stars !== undefined || Boolean(updatedAt);
  // The category has its own badge and is taken out of the tags: "写作" with the tags "写作" and "小说"
  // shows each word once.
  return (
    <>
      {tags && (category || tags.length > 0) && (
        <BadgeRow>
          {category && (
            <Badge soft tone="primary">
              {category}
            </Badge>
          )}
          {tags
            .filter((tag) => tag !== category)
            .map((tag) => (
              <Badge key={tag}>{tag}</Badge>
            ))}
        </BadgeRow>
      )}
      {hasFacts && (
        <FactRow>
          {downloads !== undefined && (
            <span>
              <Download aria-hidden />
              {compactNum(downloads)}
            </span>
          )}
          {stars !== undefined && (
            <span>
              <Star aria-hidden />
              {compactNum(stars)}
            </span>
          )}
          {updatedAt && (
            <span>
              <Clock aria-hidden />
              更新 {timeAgo(updatedAt)}
            </span>
          )}
        </FactRow>
      )}
      <Well>{description}</Well>
      {readme && (
        <DetailPart icon={<Sparkles aria-hidden />} title="SKILL.md 预览">
          <QuotedMarkdown text={withHeadAsCode(readme)} />
        </DetailPart>
      )}
    </>
  );
}
