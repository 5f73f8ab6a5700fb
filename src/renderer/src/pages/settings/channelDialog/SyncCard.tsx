import type { ModelCapability } from "../../../../../shared/types/catalog.ts";
import { useModels } from "../../../stores/models/models.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Button } from "../../../widgets/Button.tsx";
import styles from "./SyncCard.module.css";

const COUNTED: [ModelCapability, string][] = [
  ["text", "文本"],
  ["image", "图像"],
  ["video", "视频"],
  ["audio", "音频"],
];
const MODELS_SHOWN = 4;

/** What the gateway's catalog holds since the last sync; only its own channel can take the models. */
export function SyncCard({ onApply }: { onApply?: () => void }) {
  const timeAgo = useTimeAgo();
  const { catalog, priceLabel } = useModels();
  if (!catalog) return null;
  const { models, syncedAt, complete, error } = catalog;
  return (
    <section className={styles.card}>
      <div className={styles.head}>
        <b>
          {error ? "这次没有同步成功，仍是上次的" : "网关同步完成 ·"} {models.length} 个模型
        </b>
        {syncedAt && <span>{timeAgo(syncedAt)}</span>}
        {onApply && (
          <Button size="sm" onClick={onApply}>
            把文本模型填入本渠道
          </Button>
        )}
      </div>
      <p className={styles.counts}>
        {COUNTED.map(([capability, label]) => (
          <span key={capability}>
            {label} {models.filter((model) => model.capability === capability).length}
          </span>
        ))}
        <span>价格来源：{complete ? "网关 pricing" : "仅同步名称"}</span>
      </p>
      {models.length > 0 && (
        <ul>
          {models.slice(0, MODELS_SHOWN).map(({ name }) => (
            <li key={name}>
              <code>{name}</code>
              {priceLabel(name)}
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
