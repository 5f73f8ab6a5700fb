import type { DoubaoAccount } from "../../../../../shared/types/doubao.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Avatar } from "../../../widgets/Avatar.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { ItemLine } from "../../../widgets/ItemCard.tsx";
import { ManagedCard } from "../../../widgets/ManagedCard.tsx";
import { accountStatusBadge, canGenerate } from "./doubaoText.ts";

export function DoubaoAccountCard({
  account,
  testing,
  onToggle,
  onTest,
  onDelete,
}: {
  account: DoubaoAccount;
  testing: boolean;
  onToggle: (enabled: boolean) => Promise<void>;
  onTest: () => void;
  onDelete: () => void;
}) {
  const timeAgo = useTimeAgo();
  const { name, cookieMasked, error, quotaUsedToday, lastUsedAt } = account;
  const { text, tone } = accountStatusBadge(account);
  return (
    <ManagedCard
      name={name}
      enabled={canGenerate(account)}
      glyph={<Avatar size={38} name={name} />}
      badges={
        <Badge soft tone={tone}>
          {text}
        </Badge>
      }
      warnings={
        error && (
          <Badge soft tone="warning" title={error}>
            错误
          </Badge>
        )
      }
      actions={
        <Button size="sm" busy={testing} busyText="测试中…" onClick={onTest}>
          测试
        </Button>
      }
      deleteTitle="删除账号"
      onToggle={onToggle}
      onDelete={onDelete}
    >
      <ItemLine mono title="脱敏 Cookie">
        {cookieMasked || "（Cookie 不可用）"}
      </ItemLine>
      <ItemLine
        lead={`今日 ${quotaUsedToday} 次 · ${lastUsedAt ? `最近使用 ${timeAgo(lastUsedAt)}` : "尚未使用"}`}
        title={error}
      >
        {error}
      </ItemLine>
    </ManagedCard>
  );
}
