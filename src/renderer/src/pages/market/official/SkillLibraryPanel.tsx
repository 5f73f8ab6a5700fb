import { ArrowRight, Globe, RefreshCw } from "lucide-react";
import { SITE_DATA, SITE_HOST } from "../../../stores/official/site.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";

/** Stands in the list's place when the site can't be reached or has nothing to show. */
export function SkillLibraryPanel({
  offline,
  onRetry,
  onReset,
  onOpenSite,
  onOpenThirdParty,
}: {
  offline: boolean;
  onRetry: () => void;
  onReset: () => void;
  onOpenSite: () => void;
  onOpenThirdParty: () => void;
}) {
  return (
    <EmptyCard
      eyebrow={
        <>
          <Badge soft tone={offline ? "warning" : "gold"}>
            {offline ? "官网不可达" : "暂无结果"}
          </Badge>
          砚羽官方技能市场 · {SITE_DATA}
        </>
      }
      title="砚羽 Skill 技能市场"
      desc={
        offline
          ? `暂时无法连接官网技能市场（${SITE_HOST}）：可能是网络波动或官网维护。你可以重新连接，或先到「第三方技能市场」与本机技能库继续创作。`
          : "当前筛选条件下没有找到官方技能 / MCP 连接器。试试切换分类或清空关键词，也可以直接去官网浏览全部条目。"
      }
      action={
        <>
          <Button variant="primary" icon={<RefreshCw />} onClick={onRetry}>
            {offline ? "重新连接官网" : "刷新列表"}
          </Button>
          {!offline && <Button onClick={onReset}>清空筛选</Button>}
          <Button icon={<Globe />} onClick={onOpenSite}>
            打开官网技能市场
          </Button>
          <Button variant="quiet" endIcon={<ArrowRight />} onClick={onOpenThirdParty}>
            本地技能在「第三方技能市场」中管理
          </Button>
        </>
      }
    />
  );
}
