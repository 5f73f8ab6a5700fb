import { Plug, Star, Zap } from "lucide-react";
import type { AppSettings } from "../../../../../shared/types/settings.ts";
import { SettingsConnectorsSection } from "../../../connectors/SettingsConnectorsSection.tsx";
import { SegmentedControl } from "../../../widgets/SegmentedControl.tsx";
import { SideColumn } from "../../../widgets/SideColumn.tsx";
import { FocusedPart } from "../FocusedPart.tsx";
import { SettingsStylesSection } from "../styles/SettingsStylesSection.tsx";
import type { FocusRequest } from "../useFocusRequest.ts";
import { ChannelSection } from "./ChannelSection.tsx";
import { PreferenceCards } from "./PreferenceCards.tsx";
import { SettingsAccountStrip } from "./SettingsAccountStrip.tsx";

export type SubTabId = "channels" | "connectors" | "styles";

const SUB_TABS: { id: SubTabId; label: string; icon: typeof Plug }[] = [
  { id: "channels", label: "对话渠道", icon: Plug },
  { id: "connectors", label: "连接器（MCP）", icon: Zap },
  { id: "styles", label: "风格圣经", icon: Star },
];

export function ChatTab({
  settings,
  sub,
  onSubChange,
  focus,
}: {
  settings: AppSettings;
  sub: SubTabId;
  onSubChange: (sub: SubTabId) => void;
  focus: FocusRequest;
}) {
  return (
    <SideColumn side={<PreferenceCards settings={settings} />}>
      <SettingsAccountStrip />
      <SegmentedControl
        label="AI 对话分区"
        segments={SUB_TABS.map(({ id, label, icon: Icon }) => ({
          value: id,
          label: (
            <>
              <Icon aria-hidden />
              {label}
            </>
          ),
        }))}
        value={sub}
        onChange={onSubChange}
      />
      <FocusedPart focus={focus}>
        {sub === "channels" && <ChannelSection settings={settings} />}
        {sub === "connectors" && <SettingsConnectorsSection />}
        {sub === "styles" && <SettingsStylesSection />}
      </FocusedPart>
    </SideColumn>
  );
}
