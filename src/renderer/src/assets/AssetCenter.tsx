import { Copy, Globe, Layers, MapPin, Users } from "lucide-react";
import { useMemo, useState } from "react";
import type { CharacterCard, Project } from "../../../shared/types/project.ts";
import { buildSceneAssets } from "../canvas/assets.ts";
import { styleBibleItems, worldbookPrompt } from "../canvas/prompts.ts";
import { copyAndTell } from "../stores/ui/copyAndTell.ts";
import { Badge } from "../widgets/Badge.tsx";
import { classNames } from "../widgets/classNames.ts";
import { IconButton } from "../widgets/IconButton.tsx";
import { IconTile } from "../widgets/IconTile.tsx";
import { AssetCard, AssetChips, AssetFact, AssetText } from "./AssetCard.tsx";
import styles from "./AssetCenter.module.css";
import { AssetSection } from "./AssetSection.tsx";
import { CharacterAsset } from "./CharacterAsset.tsx";
import { Counters } from "./Counters.tsx";
import { PromptBlock } from "./PromptBlock.tsx";
import { RemoveEntryButton } from "./RemoveEntryButton.tsx";
import { ThreeViewModal } from "./ThreeViewModal.tsx";

/** What a work has for making pictures, each thing with a prompt to copy. */
export function AssetCenter({
  project,
  compact = false,
}: {
  project: Project;
  /** One column that scrolls, for a side panel. */
  compact?: boolean;
}) {
  const { characters, worldbook, styleBible } = project;
  const [chosen, setChosen] = useState<CharacterCard | null>(null);
  const scenes = useMemo(() => buildSceneAssets(project), [project]);
  const styleItems = styleBibleItems(styleBible);
  const variations = characters.reduce((sum, { variations }) => sum + variations.length, 0);
  return (
    <div className={classNames(styles.center, compact && styles.compact)}>
      <Counters
        counters={[
          { label: "角色", count: characters.length },
          { label: "场景", count: scenes.length },
          { label: "词条", count: worldbook.length },
          { label: "变体", count: variations },
        ]}
      />

      <AssetSection
        icon={<Users aria-hidden />}
        title="角色卡"
        count={characters.length}
        hint="三视图 / 变体 / 生图提示词"
        empty="尚无角色卡 · 到工坊「章节编辑」里执行「角色卡」即可抽取。"
      >
        {characters.map((character) => (
          <CharacterAsset
            key={character.id}
            character={character}
            onThreeView={() => setChosen(character)}
          />
        ))}
      </AssetSection>

      <AssetSection
        icon={<MapPin aria-hidden />}
        title="场景资产"
        count={scenes.length}
        hint="按场景地点聚合"
        empty={
          project.kind === "novel"
            ? "尚无场景 · 场次结构用于短剧与漫剧。"
            : "尚无场景 · 到工坊「章节编辑」里执行「本集拆场」后会在此出现场景卡。"
        }
      >
        {scenes.map(
          ({ id, location, timeOfDay, chapterTitle, count, synopsis, characterNames, prompt }) => (
            <AssetCard
              key={id}
              glyph={<IconTile icon={<MapPin />} tone="secondary" />}
              name={location}
              badge={<Badge>{timeOfDay || "时间未定"}</Badge>}
            >
              <AssetFact>
                {chapterTitle} · 出现 {count} 次
              </AssetFact>
              <AssetText text={synopsis} lines={2} empty="（暂无场景梗概）" />
              <AssetChips chips={characterNames.map((name) => ({ id: name, label: name }))} />
              <PromptBlock prompt={prompt} onCopy={() => copyAndTell(prompt, "场景提示词已复制")} />
            </AssetCard>
          ),
        )}
      </AssetSection>

      <AssetSection
        icon={<Globe aria-hidden />}
        title="世界观词条"
        count={worldbook.length}
        empty="尚无世界观词条 · 到工坊「章节编辑」里执行「世界观」即可推演。"
      >
        {worldbook.map((entry) => {
          const prompt = worldbookPrompt(entry);
          return (
            <AssetCard
              key={entry.id}
              glyph={<IconTile icon={<Globe />} />}
              name={entry.key}
              badge={
                <>
                  <Badge>词条</Badge>
                  <RemoveEntryButton projectId={project.id} entry={entry} />
                </>
              }
            >
              <AssetText text={entry.content} lines={3} empty="（暂无词条内容）" />
              <PromptBlock
                prompt={prompt}
                onCopy={() => copyAndTell(prompt, "世界观提示词已复制")}
              />
            </AssetCard>
          );
        })}
      </AssetSection>

      <AssetSection
        icon={<Layers aria-hidden />}
        title="风格圣经"
        count={styleItems.filter(({ value }) => value).length}
      >
        {styleItems.map(({ label, value, prompt }) => (
          <AssetCard
            key={label}
            name={label}
            badge={
              <IconButton
                size="sm"
                icon={<Copy />}
                label="复制提示词"
                onClick={() => copyAndTell(prompt, `${label}提示词已复制`)}
              />
            }
          >
            <AssetText text={value} lines={3} empty="（尚未填写）" />
            <p className={styles.prompt} lang="en" title={prompt}>
              {prompt}
            </p>
          </AssetCard>
        ))}
      </AssetSection>

      <ThreeViewModal character={chosen} project={project} onClose={() => setChosen(null)} />
    </div>
  );
}
