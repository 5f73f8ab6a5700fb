import { Star } from "lucide-react";
import type { ProviderConfig } from "../../../../../shared/types/settings.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Tile } from "../../../widgets/Tile.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import styles from "./DefaultImageChannel.module.css";
import { GATEWAY } from "./defaultChannel.ts";

export function DefaultImageChannel({
  providers,
  chosen,
  onChoose,
}: {
  providers: readonly ProviderConfig[];
  chosen: string;
  onChoose: (id: string, name: string) => void;
}) {
  return (
    <TitledCard
      icon={<Star aria-hidden />}
      title="默认生图通道"
      aside={<Badge soft>待接入</Badge>}
      desc="生图接入后生效；仅本机保存，不影响 AI 对话默认渠道"
    >
      <div className={styles.options}>
        <Tile
          label={
            <span className={styles.name}>
              砚羽网关
              <Badge soft tone="gold">
                推荐
              </Badge>
            </span>
          }
          desc="网关的图像模型（gpt-image / seedream / 通义万相等）"
          pressed={chosen === GATEWAY}
          onClick={() => onChoose(GATEWAY, "砚羽网关")}
        />
        {providers.map(({ id, label, baseUrl, models, enabled }) => (
          <Tile
            key={id}
            label={
              <span className={styles.name}>
                {label}
                <Badge>自建</Badge>
                {!enabled && <Badge soft>已停用</Badge>}
              </span>
            }
            desc={`${baseUrl || "（未填写 API 地址）"} · ${models[0] || "未填模型"}`}
            pressed={chosen === id}
            onClick={() => onChoose(id, label)}
          />
        ))}
      </div>
    </TitledCard>
  );
}
