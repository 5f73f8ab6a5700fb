import { Check } from "lucide-react";
import type { DoubaoConfig, DoubaoMode } from "../../../../../shared/types/doubao.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Tile } from "../../../widgets/Tile.tsx";
import { MODES } from "./doubaoText.ts";
import styles from "./ModeChooser.module.css";

export type SaveConfig = (
  patch: Partial<DoubaoConfig>,
  tip: string,
) => Promise<DoubaoConfig | null>;

export function ModeChooser({
  config,
  onSave,
}: {
  config: DoubaoConfig | null;
  onSave: SaveConfig;
}) {
  const toast = useToast();

  async function setMode(mode: DoubaoMode, label: string) {
    if (!config || config.mode === mode) return;
    const saved = await onSave({ mode }, `已切换为「${label}」`);
    if (saved && mode === "cookie-api" && !saved.bridgeBaseUrl) {
      toast("本地桥接还需要填写桥接地址，并从下方新增豆包账号", "info");
    }
  }

  return (
    <fieldset className={styles.modes} aria-label="生成模式">
      {MODES.map(({ id, label, badge, tone, desc, detail }) => (
        <Tile
          key={id}
          label={
            <span className={styles.name}>
              <b>{label}</b>
              <Badge soft tone={tone}>
                {badge}
              </Badge>
              {config?.mode === id && <Check className={styles.mark} aria-hidden />}
            </span>
          }
          desc={
            <>
              <span className={styles.desc}>{desc}</span>
              {detail}
            </>
          }
          pressed={config?.mode === id}
          onClick={() => void setMode(id, label)}
        />
      ))}
    </fieldset>
  );
}
