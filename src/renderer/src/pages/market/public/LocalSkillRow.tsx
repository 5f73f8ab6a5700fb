/*
 * Draws one local skill as a card with its badges, a switch, and buttons for preview and
 * uninstall. It holds no state: the switch shows the skill's own enabled flag, so it moves only
 * when the parent hands down a changed skill.
 */
import { Eye, Trash2 } from "lucide-react";
import { LONG_SKILL } from "../../../../../shared/longSkill.ts";
import type { SkillManifest } from "../../../../../shared/types/skills.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { ItemCard, ItemLine } from "../../../widgets/ItemCard.tsx";
import { NameGlyph } from "../../../widgets/NameGlyph.tsx";
import { Switch } from "../../../widgets/Toggle.tsx";

export function LocalSkillRow({
  skill,
  onToggle,
  onPreview,
  onUninstall,
}: {
  skill: SkillManifest;
  /**
   * Gets the state asked for, not the present one; LocalLibrary passes it on to the store as it
   * is.
   */
  onToggle: (enabled: boolean) => void;
  onPreview: () => void;
  /**
   * Only asks for the removal; LocalLibrary opens its confirmation dialog on this call.
   */
  onUninstall: () => void;
}) {
  const { name, version, namespace, enabled, description, path, isLong } = skill;
  // The switch's label names what a click will do, so an enabled skill reads "停用". The lines for
  // the description and for long skills are left out when there is nothing to say, while the path
  // is always shown.
  return (
    <ItemCard
      off={!enabled}
      glyph={<NameGlyph name={name} size={38} />}
      title={name}
      badges={
        <>
          <Badge soft>v{version}</Badge>
          <Badge>{namespace}</Badge>
          {!enabled && (
            <Badge soft tone="warning">
              已停用
            </Badge>
          )}
        </>
      }
      actions={
        <>
          <Switch
            aria-label={`${enabled ? "停用" : "启用"}技能 ${name}`}
            checked={enabled}
            onChange={onToggle}
          />
          <IconButton
            icon={<Eye />}
            label={`查看 ${name} 的 SKILL.md`}
            title="查看 SKILL.md"
            onClick={onPreview}
          />
          <IconButton
            icon={<Trash2 />}
            tone="danger"
            label={`卸载技能 ${name}`}
            title="卸载"
            onClick={onUninstall}
          />
        </>
      }
    >
      {description && <ItemLine title={description}>{description}</ItemLine>}
      {isLong && <ItemLine>{LONG_SKILL}</ItemLine>}
      <ItemLine mono title={path}>
        {path}
      </ItemLine>
    </ItemCard>
  );
}
