import { Check, Copy, Image, PlugZap, SquarePen, Trash2 } from "lucide-react";
import type { ProviderConfig, TestProviderResult } from "../../../../../shared/types/settings.ts";
import { copyText } from "../../../browser/clipboard.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { ItemCard, ItemLine } from "../../../widgets/ItemCard.tsx";
import { ResultLine } from "../../../widgets/ResultLine.tsx";
import { Switch } from "../../../widgets/Toggle.tsx";
import { useHeldValue } from "../../../widgets/useHeldValue.ts";
import { testResultText } from "../testResultText.ts";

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
  const { id, label, baseUrl, apiKey, models } = provider;
  const [enabled, toggle] = useHeldValue(provider.enabled, onToggle);
  const toast = useToast();

  async function copyAddress() {
    if (await copyText(baseUrl)) toast("API 地址已复制", "success");
    else toast("复制失败，请手动选择文本", "error");
  }

  return (
    <ItemCard
      marked={isDefault}
      off={!enabled}
      glyph={<IconTile size={38} tone="primary" icon={<Image />} />}
      title={label}
      badges={
        <>
          <Badge>OpenAI 兼容</Badge>
          {isDefault && (
            <Badge soft tone="gold" icon={<Check />}>
              默认
            </Badge>
          )}
          {!enabled && <Badge soft>已停用</Badge>}
          {!apiKey && (
            <Badge soft tone="warning">
              未填密钥
            </Badge>
          )}
        </>
      }
      actions={
        <>
          <Switch
            aria-label={`${enabled ? "停用" : "启用"} ${label}`}
            checked={enabled}
            onChange={toggle}
          />
          <Button size="sm" icon={<PlugZap />} busy={testing} busyText="测试中…" onClick={onTest}>
            测试
          </Button>
          <Button size="sm" icon={<SquarePen />} onClick={onEdit}>
            编辑
          </Button>
          <IconButton icon={<Copy />} label="复制地址" onClick={copyAddress} />
          <IconButton
            icon={<Trash2 />}
            label={`删除 ${label}`}
            title="删除通道"
            tone="danger"
            onClick={onDelete}
          />
        </>
      }
    >
      <ItemLine mono title={baseUrl}>
        {baseUrl || "（未填写 API 地址）"}
      </ItemLine>
      <ItemLine mono>{`${models[0] || "未填模型"} · ${id}`}</ItemLine>
      {note && <ItemLine title={note}>{note}</ItemLine>}
      {result && (
        <ResultLine ok={result.ok} hint={result.advice}>
          {testResultText(result)}
        </ResultLine>
      )}
    </ItemCard>
  );
}
