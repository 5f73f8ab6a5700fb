import { Check, RefreshCw, Trash2, Upload } from "lucide-react";
import { useState } from "react";
import type { CharacterCard } from "../../../../../shared/types/project.ts";
import { AssetCard, AssetFact, AssetText } from "../../../assets/AssetCard.tsx";
import { ThreeViewGrid } from "../../../assets/ThreeViewGrid.tsx";
import { CHARACTER_ROLE_TEXT } from "../../../stores/projects/projectLabels.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { labelOf } from "../../../widgets/tone.ts";
import { useLongList } from "../../../widgets/useLongList.ts";
import styles from "./CharacterCards.module.css";
import type { AssetEdits } from "./useAssetEdits.ts";

export function CharacterCards({
  characters,
  save,
}: {
  characters: readonly CharacterCard[];
  save: AssetEdits["save"];
}) {
  /** The card whose deletion was asked for once. */
  const [condemned, setCondemned] = useState<string | null>(null);
  const shown = useLongList(characters);

  function removeCharacter({ id, name }: CharacterCard) {
    if (condemned !== id) {
      setCondemned(id);
      return;
    }
    setCondemned(null);
    void save(
      ({ characters }) => ({ characters: characters.filter((card) => card.id !== id) }),
      () => `已删除角色「${name}」`,
    );
  }

  return shown.map((character) => (
    <CharacterCardView
      key={character.id}
      character={character}
      isCondemned={condemned === character.id}
      onRemove={() => removeCharacter(character)}
    />
  ));
}

function CharacterCardView({
  character,
  isCondemned,
  onRemove,
}: {
  character: CharacterCard;
  isCondemned: boolean;
  onRemove: () => void;
}) {
  const toast = useToast();
  const { name, role, aliases, appearance, profile, variations, statusNotes } = character;
  return (
    <AssetCard
      name={name}
      badge={
        <Badge tone={role === "protagonist" ? "warning" : "neutral"}>
          {labelOf(CHARACTER_ROLE_TEXT, role)}
        </Badge>
      }
    >
      <ThreeViewGrid size="sm" label={`${name} 三视图占位`} />
      {aliases.length > 0 && <AssetFact>别名：{aliases.join(" · ")}</AssetFact>}
      {(appearance || !profile) && (
        <AssetText text={appearance} lines={2} empty="（暂无外貌描述）" />
      )}
      {profile && <AssetText text={profile} lines={2} empty="" />}
      <p className={styles.state}>
        <Badge soft tone="primary">
          变体 {variations.length}
        </Badge>
        <span title={statusNotes}>{statusNotes}</span>
      </p>
      <div className={styles.actions}>
        <Button
          size="sm"
          variant="quiet"
          icon={<RefreshCw />}
          title="重新生成三视图（占位）"
          onClick={() => toast(`角色「${name}」三视图生成：接入图像模型后可用（占位）`)}
        >
          重新生成
        </Button>
        <Button
          size="sm"
          variant="quiet"
          icon={<Upload />}
          title="上传参考图（占位）"
          onClick={() => toast(`角色「${name}」参考图上传：桌面端从本地素材库导入（占位）`)}
        >
          参考图
        </Button>
        <Button
          size="sm"
          variant={isCondemned ? "danger" : "quiet-danger"}
          icon={isCondemned ? <Check /> : <Trash2 />}
          title={isCondemned ? "再次点击确认删除" : "删除角色"}
          // The second click of a double click confirms nothing.
          onClick={({ detail }) => detail < 2 && onRemove()}
        >
          {isCondemned ? "确认删除" : "删除"}
        </Button>
      </div>
    </AssetCard>
  );
}
