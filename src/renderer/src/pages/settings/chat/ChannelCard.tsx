import { Settings, Star } from "lucide-react";
import type { ProviderConfig } from "../../../../../shared/types/settings.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { ItemLine } from "../../../widgets/ItemCard.tsx";
import { ManagedCard } from "../../../widgets/ManagedCard.tsx";
import { NoKeyBadge } from "../NoKeyBadge.tsx";
import styles from "./ChannelCard.module.css";
import { CHANNEL_KIND_TONE, type ChannelCatalogEntry, channelKindLabel } from "./channelCatalog.ts";
import { ProviderGlyph } from "./ProviderGlyph.tsx";

const MODELS_SHOWN = 3;

export function ChannelCard({
  cfg,
  catalog,
  isDefault,
  isChosen,
  onToggle,
  onMakeDefault,
  onEdit,
  onDelete,
}: {
  cfg: ProviderConfig;
  catalog: readonly ChannelCatalogEntry[];
  /** It answers. */
  isDefault: boolean;
  /** The creator made it the default, though another may answer in its place. */
  isChosen: boolean;
  onToggle: (enabled: boolean) => Promise<void>;
  onMakeDefault: () => void;
  onEdit: () => void;
  onDelete: () => void;
}) {
  const { baseUrl, models } = cfg;
  const kind = channelKindLabel(cfg, catalog);
  const more = models.length > MODELS_SHOWN ? " …" : "";
  return (
    <ManagedCard
      name={cfg.label}
      noun="渠道"
      enabled={cfg.enabled}
      marked={isDefault}
      glyph={
        <ProviderGlyph
          meta={catalog.find(({ id }) => id === cfg.id) ?? cfg}
          custom={kind === "自定义"}
        />
      }
      badges={
        <>
          <Badge tone={CHANNEL_KIND_TONE[kind]}>{kind}</Badge>
          {isDefault && (
            <Badge soft tone="gold" icon={<Star />}>
              默认渠道
            </Badge>
          )}
        </>
      }
      warnings={<NoKeyBadge provider={cfg} />}
      actions={
        <>
          {isChosen ? (
            <span className={styles.place} />
          ) : (
            <Button size="sm" variant="quiet" onClick={onMakeDefault}>
              设为默认
            </Button>
          )}
          <Button size="sm" icon={<Settings />} onClick={onEdit}>
            配置
          </Button>
        </>
      }
      deleteTitle="删除渠道"
      onToggle={onToggle}
      onDelete={onDelete}
    >
      <ItemLine mono title={baseUrl}>
        {baseUrl || "（未填写 API 地址）"}
      </ItemLine>
      <ItemLine mono lead={`${models.length} 个模型`}>
        {models.length > 0 && `${models.slice(0, MODELS_SHOWN).join(" / ")}${more}`}
      </ItemLine>
    </ManagedCard>
  );
}
