import { Trash2 } from "lucide-react";
import type { DoubaoAccount } from "../../../../../shared/types/doubao.ts";
import { timeAgo } from "../../../text/format.ts";
import { Avatar } from "../../../widgets/Avatar.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { ItemCard, ItemLine } from "../../../widgets/ItemCard.tsx";
import { Switch } from "../../../widgets/Toggle.tsx";
import { useHeldValue } from "../../../widgets/useHeldValue.ts";
import { accountStatusBadge } from "./doubaoText.ts";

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
  const { name, cookieMasked, status, error, quotaUsedToday, lastUsedAt } = account;
  const { text, tone } = accountStatusBadge(status);
  const [enabled, toggle] = useHeldValue(account.enabled, onToggle);
  return (
    <ItemCard
      off={!enabled}
      glyph={<Avatar size={38} name={name} />}
      title={name}
      badges={
        <>
          <Badge soft tone={tone}>
            {text}
          </Badge>
          {!enabled && <Badge soft>已停用</Badge>}
          {error && (
            <Badge soft tone="warning" title={error}>
              错误
            </Badge>
          )}
        </>
      }
      actions={
        <>
          <Switch
            aria-label={`${enabled ? "停用" : "启用"} ${name}`}
            checked={enabled}
            onChange={toggle}
          />
          <Button size="sm" busy={testing} busyText="测试中…" onClick={onTest}>
            测试
          </Button>
          <IconButton
            icon={<Trash2 />}
            label={`删除 ${name}`}
            title="删除账号"
            tone="danger"
            onClick={onDelete}
          />
        </>
      }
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
    </ItemCard>
  );
}
