import {
  ArrowRight,
  Folder,
  Moon,
  Plug,
  SlidersHorizontal,
  Star,
  Thermometer,
  User,
} from "lucide-react";
import { BRAND } from "../../../../../shared/brand.ts";
import type { AppSettings } from "../../../../../shared/types/settings.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { go } from "../../../shell/router.ts";
import { THEMES } from "../../../stores/settings/themes.ts";
import { useSavePatch } from "../../../stores/settings/useSavePatch.ts";
import { Row } from "../../../widgets/Row.tsx";
import { SwitchRow } from "../../../widgets/SwitchRow.tsx";
import { Tile } from "../../../widgets/Tile.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { useUnsavedValue } from "../../../widgets/useUnsavedValue.ts";
import { SettingSlider } from "../SettingSlider.tsx";
import { MAX_TOKENS, TEMPERATURE } from "../sliderRanges.ts";
import styles from "./PreferenceCards.module.css";

const SHORTCUTS = [
  { label: PAGE_LABEL.mcp, icon: Plug, open: go.mcp },
  { label: "技能市场", icon: Star, open: go.market },
  { label: PAGE_LABEL.profile, icon: User, open: go.profile },
];

export function PreferenceCards({ settings }: { settings: AppSettings }) {
  const patch = useSavePatch();
  const { theme: current, temperature, maxTokens } = settings;
  const [streaming, setStreaming] = useUnsavedValue(settings.streaming, (next) =>
    patch({ streaming: next }),
  );
  return (
    <>
      <TitledCard icon={<Moon />} title="外观">
        <div className={styles.themes}>
          {THEMES.map(({ theme, label, hint, icon: Icon }) => (
            <Tile
              key={theme}
              icon={<Icon aria-hidden />}
              label={label}
              desc={hint}
              pressed={theme === current}
              onClick={() => void patch({ theme })}
            />
          ))}
        </div>
      </TitledCard>
      <TitledCard icon={<SlidersHorizontal />} title="生成偏好">
        <SwitchRow
          label="流式输出"
          hint="回复逐字渲染"
          checked={streaming}
          onChange={setStreaming}
        />
        <SettingSlider
          label={
            <>
              <Thermometer aria-hidden />
              温度
            </>
          }
          name="温度"
          {...TEMPERATURE}
          value={temperature}
          onChange={(next) => patch({ temperature: next })}
        />
        <SettingSlider
          label="maxTokens"
          name="maxTokens"
          {...MAX_TOKENS}
          value={maxTokens}
          onChange={(next) => patch({ maxTokens: next })}
        />
      </TitledCard>
      <TitledCard icon={<Folder />} title="快捷入口">
        <div className={styles.links}>
          {SHORTCUTS.map(({ label, icon: Icon, open }) => (
            <Row
              key={label}
              icon={<Icon aria-hidden />}
              title={label}
              trailing={<ArrowRight className={styles.arrow} aria-hidden />}
              onPress={() => open()}
            />
          ))}
        </div>
      </TitledCard>
      <p className={styles.brand}>
        <b>{BRAND.slogan}</b>
        {`${BRAND.nameEn} · v${BRAND.version}`}
      </p>
    </>
  );
}
