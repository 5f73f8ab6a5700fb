import { ArrowRight, Check, SearchX } from "lucide-react";
import { useEffect, useRef } from "react";
import { Badge } from "../../../widgets/Badge.tsx";
import { Chip } from "../../../widgets/Chip.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { CHANNEL_KIND_TONE, type ChannelCatalogEntry } from "../chat/channelCatalog.ts";
import { ProviderGlyph } from "../chat/ProviderGlyph.tsx";
import styles from "./PickStep.module.css";
import { filterProviders, PICK_TABS, type PickFilter } from "./pickTabs.ts";

export function PickStep({
  catalog,
  configuredIds,
  filter,
  onFilter,
  onPick,
}: {
  catalog: readonly ChannelCatalogEntry[];
  configuredIds: ReadonlySet<string>;
  filter: PickFilter;
  onFilter: (filter: PickFilter) => void;
  onPick: (entry: ChannelCatalogEntry) => void;
}) {
  const { tab, query } = filter;
  const shown = filterProviders(catalog, filter);
  const searchField = useRef<HTMLInputElement>(null);

  useEffect(() => searchField.current?.focus(), []);

  return (
    <div className={styles.step}>
      <div className={styles.filters}>
        <fieldset className={styles.tabs} aria-label="渠道类型">
          {PICK_TABS.map((name) => (
            <Chip key={name} pressed={name === tab} onClick={() => onFilter({ tab: name, query })}>
              {name}
            </Chip>
          ))}
        </fieldset>
        <TextField
          ref={searchField}
          type="search"
          aria-label="搜索提供商"
          placeholder="搜索提供商（OpenAI / DeepSeek / 自定义…）"
          spellCheck={false}
          value={query}
          onChange={(text) => onFilter({ tab, query: text })}
        />
      </div>
      {shown.length === 0 && tab === "插件" && (
        <EmptyCard
          icon={<SearchX />}
          title="插件渠道即将开放"
          desc="后续可从技能市场安装渠道插件（本地模型代理 / 团队网关）。当前请使用内置、网关或自定义渠道。"
        />
      )}
      {shown.length === 0 && tab !== "插件" && (
        <EmptyCard
          icon={<SearchX />}
          title="没有匹配的提供商"
          desc="换个关键词，或切换到「自定义」接入任意 OpenAI 兼容服务。"
        />
      )}
      <div className={styles.grid}>
        {shown.map((entry) => (
          <button
            key={entry.id}
            type="button"
            className={styles.provider}
            onClick={() => onPick(entry)}
          >
            <ProviderGlyph meta={entry} custom={entry.category === "自定义"} />
            <span className={styles.text}>
              <span className={styles.name}>
                <b>{entry.label}</b>
                <Badge tone={CHANNEL_KIND_TONE[entry.category]}>{entry.category}</Badge>
              </span>
              <span className={styles.desc}>{entry.desc}</span>
              <span className={styles.foot}>
                <code>{entry.baseUrl || "自定义 API 地址"}</code>
                {configuredIds.has(entry.id) ? (
                  <span className={styles.known}>
                    <Check aria-hidden />
                    已接入
                  </span>
                ) : (
                  <span className={styles.go}>
                    配置
                    <ArrowRight aria-hidden />
                  </span>
                )}
              </span>
            </span>
          </button>
        ))}
      </div>
    </div>
  );
}
