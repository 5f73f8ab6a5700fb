/*
 * Shows one style preset as a card with its badges, its prompt and a button that copies the
 * prompt. Kind-dependent looks come from KIND_META, with a neutral fallback. Removal is only
 * passed on to the parent, which asks for confirmation first.
 */
import { Check, Copy, Palette, Sparkles, Trash2, WandSparkles } from "lucide-react";
import type { StylePreset } from "../../../../../shared/types/catalog.ts";
import { genreLabel, KIND_META } from "../../../stores/styles/styleKinds.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { ItemCard, ItemLine } from "../../../widgets/ItemCard.tsx";
import { useMoment } from "../../../widgets/useMoment.ts";
import styles from "./StyleCard.module.css";

/**
 * In milliseconds: how long the button should show that the copy was made.
 */
const COPIED_MS = 1800;

/**
 * Offers deletion for local presets only. Any source other than "local" is shown as remote.
 */
export function StyleCard({ preset, onRemove }: { preset: StylePreset; onRemove: () => void }) {
  const timeAgo = useTimeAgo();
  const { name, kind, genre, source, version, updatedAt, description, prompt } = preset;
  const [isCopied, setIsCopied] = useMoment(COPIED_MS);
  // A damaged file may hold another kind.
  const meta = KIND_META[kind] ?? { label: kind, hint: kind, icon: WandSparkles, tone: "neutral" };
  // Carries its own separator, so that a preset without a date leaves no dangling dot after the
  // hint.
  const updated = updatedAt ? ` · 更新于 ${timeAgo(updatedAt)}` : "";

  // The outcome of copyAndTell becomes the button's state, so the check mark appears only after a
  // copy that worked. The failure text is passed in because copyAndTell does the telling.
  async function copy() {
    const failed = "复制失败：当前环境未授予剪贴板权限";
    setIsCopied(await copyAndTell(prompt, "提示词已复制到剪贴板", failed));
  }

  // The prompt sits in a pre element, which keeps its line breaks, and takes the focus so that
  // long prompts can be scrolled by keyboard.
  return (
    <ItemCard
      className={styles.card}
      glyph={<IconTile size={38} tone={meta.tone} icon={<meta.icon />} />}
      title={name}
      badges={
        <>
          <Badge tone={meta.tone} title={meta.label}>
            <code>{kind}</code>
          </Badge>
          <Badge>{genreLabel(genre)}</Badge>
          {source === "local" ? (
            <Badge soft tone="gold" icon={<Palette />}>
              本地
            </Badge>
          ) : (
            <Badge soft tone="success" icon={<Sparkles />}>
              远程
            </Badge>
          )}
          {version && <Badge>v{version}</Badge>}
        </>
      }
      actions={
        <>
          <Button size="sm" icon={isCopied ? <Check /> : <Copy />} onClick={() => void copy()}>
            {isCopied ? "已复制" : "复制 prompt"}
          </Button>
          {source === "local" && (
            <IconButton
              icon={<Trash2 />}
              label={`删除本地风格 ${name}`}
              title="删除本地风格"
              tone="danger"
              onClick={onRemove}
            />
          )}
        </>
      }
      foot={
        <>
          {description && <p className={styles.desc}>{description}</p>}
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it */}
          <pre className={styles.prompt} tabIndex={0}>
            {prompt}
          </pre>
        </>
      }
    >
      <ItemLine>{`${meta.hint}${updated}`}</ItemLine>
    </ItemCard>
  );
}
