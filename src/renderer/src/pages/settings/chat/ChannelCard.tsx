import { Settings, Star, Trash2 } from "lucide-react";
import type { ProviderConfig } from "../../../../../shared/types/settings.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { ItemCard, ItemLine } from "../../../widgets/ItemCard.tsx";
import { Switch } from "../../../widgets/Toggle.tsx";
import { useHeldValue } from "../../../widgets/useHeldValue.ts";
import styles from "./ChannelCard.module.css";
import { CHANNEL_KIND_TONE, type ChannelCatalogEntry, channelKindLabel } from "./channelCatalog.ts";
import { ProviderGlyph } from "./ProviderGlyph.tsx";

const MODELS_SHOWN = 3;

export function ChannelCard({
  cfg,
  catalog,
  isDefault,
  onToggle,
  onMakeDefault,
  onEdit,
  onDelete,
}: {
  cfg: ProviderConfig;
  catalog: readonly ChannelCatalogEntry[];
  isDefault: boolean;
  onToggle: (enabled: boolean) => Promise<void>;
  onMakeDefault: () => void;
  onEdit: () => void;
  onDelete: () => void;
}) {
  const { label, baseUrl, apiKey, models } = cfg;
  const [enabled, toggle] = useHeldValue(cfg.enabled, onToggle);
  const kind = channelKindLabel(cfg, catalog);
  const more = models.length > MODELS_SHOWN ? " …" : "";
  return (
    <ItemCard
      marked={isDefault}
      off={!enabled}
      glyph={
        <ProviderGlyph
          meta={catalog.find(({ id }) => id === cfg.id) ?? cfg}
          custom={kind === "自定义"}
        />
      }
      title={label}
      badges={
        <>
          <Badge tone={CHANNEL_KIND_TONE[kind]}>{kind}</Badge>
          {isDefault && (
            <Badge soft tone="gold" icon={<Star />}>
              默认渠道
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
            aria-label={`${enabled ? "停用" : "启用"}渠道 ${label}`}
            checked={enabled}
            onChange={toggle}
          />
          {isDefault ? (
            <span className={styles.place} />
          ) : (
            <Button size="sm" variant="quiet" onClick={onMakeDefault}>
              设为默认
            </Button>
          )}
          <Button size="sm" icon={<Settings />} onClick={onEdit}>
            配置
          </Button>
          <IconButton
            icon={<Trash2 />}
            label={`删除渠道 ${label}`}
            title="删除渠道"
            tone="danger"
            onClick={onDelete}
          />
        </>
      }
    >
      <ItemLine mono title={baseUrl}>
        {baseUrl || "（未填写 API 地址）"}
      </ItemLine>
      <ItemLine mono lead={`${models.length} 个模型`}>
        {models.length > 0 && `${models.slice(0, MODELS_SHOWN).join(" / ")}${more}`}
      </ItemLine>
    </ItemCard>
  );
}
