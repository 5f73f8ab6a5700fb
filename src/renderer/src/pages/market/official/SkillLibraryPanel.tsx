/*
 * Picks one of two cards: with a failure text it shows the unreached card with a retry and a way
 * to the site, without one the empty card. The empty card's words and reset button depend on
 * whether filters are set. Both carry the same button to the third-party market, and clicks go
 * straight to the parent's callbacks, as no state is kept here.
 */
import { ArrowRight, Globe, PackageOpen } from "lucide-react";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { UnreachedCard } from "../../../widgets/UnreachedCard.tsx";

/** Stands in the list's place when the site can't be reached or has nothing to show. */
export function SkillLibraryPanel({
  failure,
  busy,
  isNarrowed,
  onRetry,
  onReset,
  onOpenSite,
  onOpenThirdParty,
}: {
  /** Empty when the site answered. */
  failure: string;
  busy: boolean;
  /** Whether other filters may find something. */
  isNarrowed: boolean;
  onRetry: () => void;
  onReset: () => void;
  onOpenSite: () => void;
  onOpenThirdParty: () => void;
}) {
  const thirdParty = (
    <Button variant="quiet" endIcon={<ArrowRight />} onClick={onOpenThirdParty}>
      本地技能在「第三方技能市场」中管理
    </Button>
  );
  // An empty string is falsy, so a site that answered falls through to the empty card. A failure
  // wins even when filters are set.
  if (failure) {
    return (
      <UnreachedCard title="暂时连不上官网技能市场" reason={failure} busy={busy} onRetry={onRetry}>
        <Button variant="quiet" icon={<Globe />} onClick={onOpenSite}>
          打开官网
        </Button>
        {thirdParty}
      </UnreachedCard>
    );
  }
  return (
    <EmptyCard
      icon={<PackageOpen aria-hidden />}
      title={isNarrowed ? "没有找到匹配的条目" : "官网市场暂时没有条目"}
      desc={isNarrowed && "试试切换分类或清空关键词，也可以直接去官网浏览全部条目。"}
      action={
        <>
          {isNarrowed && (
            <Button variant="primary" onClick={onReset}>
              清空筛选
            </Button>
          )}
          {thirdParty}
        </>
      }
    />
  );
}
