import { WandSparkles } from "lucide-react";
import type { CharacterCard, CharacterRole } from "../../../shared/types/project.ts";
import { characterPrompt } from "../canvas/prompts.ts";
import { CHARACTER_ROLE_TEXT } from "../stores/projects/projectLabels.ts";
import { copyAndTell } from "../stores/ui/copyAndTell.ts";
import { Badge } from "../widgets/Badge.tsx";
import { Button } from "../widgets/Button.tsx";
import { NameGlyph } from "../widgets/NameGlyph.tsx";
import { labelOf, type Tone, toneOf } from "../widgets/tone.ts";
import { AssetCard, AssetChips, AssetFact, AssetText } from "./AssetCard.tsx";
import styles from "./CharacterAsset.module.css";
import { PromptBlock } from "./PromptBlock.tsx";
import { ThreeViewGrid } from "./ThreeViewGrid.tsx";

const ROLE_TONE: Record<CharacterRole, Tone> = {
  protagonist: "gold",
  supporting: "primary",
  antagonist: "accent",
  extra: "neutral",
};

export function CharacterAsset({
  character,
  onThreeView,
}: {
  character: CharacterCard;
  onThreeView: () => void;
}) {
  const { name, role, aliases, profile, appearance, variations } = character;
  const prompt = characterPrompt(character);
  return (
    <AssetCard
      glyph={<NameGlyph name={name} tone={toneOf(ROLE_TONE, role)} size={34} />}
      name={name}
      badge={
        <Badge tone={role === "protagonist" ? "warning" : "neutral"}>
          {labelOf(CHARACTER_ROLE_TEXT, role)}
        </Badge>
      }
    >
      <AssetFact>{aliases.length > 0 ? `别名：${aliases.join(" / ")}` : "无别名"}</AssetFact>
      <AssetText text={profile} lines={2} empty="（未填写人物设定）" />
      <AssetText text={appearance} lines={2} empty="（未填写外貌描述）" />
      <AssetChips
        chips={variations.map(({ id, label, description }) => ({ id, label, hint: description }))}
      />
      <div className={styles.foot}>
        <ThreeViewGrid size="sm" />
        <Button size="sm" icon={<WandSparkles />} onClick={onThreeView}>
          生成三视图（占位）
        </Button>
        <PromptBlock prompt={prompt} onCopy={() => copyAndTell(prompt, "角色提示词已复制")} />
      </div>
    </AssetCard>
  );
}
