import { Check, Copy, Image, PlugZap, SquarePen } from "lucide-react";
import type { ProviderConfig, TestProviderResult } from "../../../../../shared/types/settings.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { ItemLine } from "../../../widgets/ItemCard.tsx";
import { ManagedCard } from "../../../widgets/ManagedCard.tsx";
import { ResultLine } from "../../../widgets/ResultLine.tsx";
import { NoKeyBadge } from "../NoKeyBadge.tsx";
import { testResultText } from "../testChannel.ts";

export function ImageProviderCard({
  provider,
  note,
  isDefault,
  testing,
  result,
  onToggle,
  onTest,
  onEdit,
  onDelete,
}: {
  provider: ProviderConfig;
  note: string;
  isDefault: boolean;
  testing: boolean;
  result: TestProviderResult | null;
  onToggle: (enabled: boolean) => Promise<void>;
  onTest: () => void;
  onEdit: () => void;
  onDelete: () => void;
}) {
  const { baseUrl, models } = provider;
  return (
    <ManagedCard
      name={provider.label}
      enabled={provider.enabled}
      marked={isDefault}
      glyph={<IconTile size={38} tone="primary" icon={<Image />} />}
      badges={
        <>
          <Badge>OpenAI 兼容</Badge>
          {isDefault && (
            <Badge soft tone="gold" icon={<Check />}>
              默认
            </Badge>
          )}
        </>
      }
      warnings={<NoKeyBadge provider={provider} />}
      actions={
        <>
          <Button size="sm" icon={<PlugZap />} busy={testing} busyText="测试中…" onClick={onTest}>
            测试
          </Button>
          <Button size="sm" icon={<SquarePen />} onClick={onEdit}>
            编辑
          </Button>
          <IconButton
            icon={<Copy />}
            label="复制地址"
            onClick={() => copyAndTell(baseUrl, "API 地址已复制")}
          />
        </>
      }
      deleteTitle="删除通道"
      foot={
        result && (
          <ResultLine ok={result.ok} hint={result.advice}>
            {testResultText(result)}
          </ResultLine>
        )
      }
      onToggle={onToggle}
      onDelete={onDelete}
    >
      <ItemLine mono title={baseUrl}>
        {baseUrl || "（未填写 API 地址）"}
      </ItemLine>
      <ItemLine mono>{models[0] || "未填模型"}</ItemLine>
      {note && <ItemLine title={note}>{note}</ItemLine>}
    </ManagedCard>
  );
}
