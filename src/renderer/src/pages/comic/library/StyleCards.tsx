import { Copy } from "lucide-react";
import type { ReactNode } from "react";
import type { StylePreset } from "../../../../../shared/types/catalog.ts";
import { AssetCard, AssetFact, AssetText } from "../../../assets/AssetCard.tsx";
import { genreLabel, KIND_META } from "../../../stores/styles/styleKinds.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { SkeletonGrid } from "../../../widgets/CardGrid.tsx";
import library from "./AssetLibrary.module.css";
import styles from "./StyleCards.module.css";

export function StyleCards({
  items,
  empty,
}: {
  /** Null while they are on their way. */
  items: readonly StylePreset[] | null;
  empty: ReactNode;
}) {
  if (!items) return <SkeletonGrid cards={3} />;
  if (items.length === 0) return empty;
  return (
    <div className={library.cards}>
      {items.map(({ id, name, kind, genre, description, prompt }) => (
        <AssetCard
          key={id}
          name={name}
          badge={<Badge tone={KIND_META[kind]?.tone}>{KIND_META[kind]?.label ?? kind}</Badge>}
        >
          <AssetFact>{genre ? genreLabel(genre) : "通用体裁"}</AssetFact>
          {description && <AssetText text={description} lines={2} empty="" />}
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
          <pre className={styles.prompt} tabIndex={0}>
            {prompt}
          </pre>
          <Button
            className={styles.copy}
            size="sm"
            icon={<Copy />}
            onClick={() => copyAndTell(prompt, "提示词已复制", "复制失败，请手动选择文本复制")}
          >
            复制提示词
          </Button>
        </AssetCard>
      ))}
    </div>
  );
}
