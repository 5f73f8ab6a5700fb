import { useEffect, useState } from "react";
import { BrandMark } from "../../shell/BrandMark.tsx";
import { ProductName } from "../../shell/ProductName.tsx";
import { useRoute } from "../../shell/router.ts";
import { useSettings } from "../../stores/settings/settings.ts";
import { FailedState, PageLoading } from "../../widgets/EmptyState.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Tabs } from "../../widgets/Tabs.tsx";
import { ChatTab, type SubTabId } from "./chat/ChatTab.tsx";
import { SettingsDataSection } from "./data/SettingsDataSection.tsx";
import { SettingsDoubaoSection } from "./doubao/SettingsDoubaoSection.tsx";
import { SettingsImageSection } from "./image/SettingsImageSection.tsx";
import { initialTab, rememberTab, TABS, type TabId } from "./settingsTabs.ts";
import { useFocusRequest } from "./useFocusRequest.ts";
import { SettingsVideoSection } from "./video/SettingsVideoSection.tsx";

export default function SettingsPage() {
  const [tab, setTab] = useState(() => initialTab(useRoute.getState().params[0]));
  const [sub, setSub] = useState<SubTabId>("channels");
  const { settings, isLoaded, load } = useFreshSettings();

  const selectTab = (id: TabId) => {
    setTab(id);
    rememberTab(id);
  };
  const shownPart = tab === "chat" ? sub : tab === "data" ? "extensions" : null;
  const focus = useFocusRequest(isLoaded, shownPart, (requested) => {
    selectTab(requested === "extensions" ? "data" : "chat");
    if (requested !== "extensions") setSub(requested);
  });

  if (!isLoaded || !settings) {
    return (
      <PageFrame>
        {isLoaded ? (
          <FailedState title="设置没有读取成功" onRetry={load} />
        ) : (
          <PageLoading label="载入设置…" />
        )}
      </PageFrame>
    );
  }

  const contents: Record<TabId, () => React.ReactNode> = {
    image: () => <SettingsImageSection settings={settings} />,
    video: () => <SettingsVideoSection onOpenDoubao={() => selectTab("doubao")} />,
    chat: () => <ChatTab settings={settings} sub={sub} onSubChange={setSub} focus={focus} />,
    doubao: () => <SettingsDoubaoSection />,
    data: () => <SettingsDataSection settings={settings} focus={focus} />,
  };
  return (
    <PageFrame
      view={tab}
      header={
        <>
          <PageHeader
            mark={<BrandMark size={34} />}
            title="系统设置"
            desc="生图 API · 视频 API · AI 对话 · 豆包生成 · 数据管理"
            actions={<ProductName />}
          />
          <Tabs
            place="page"
            label="系统设置分页"
            tabs={TABS.map(({ icon: Icon, ...item }) => ({ ...item, icon: <Icon aria-hidden /> }))}
            value={tab}
            onChange={selectTab}
          />
        </>
      }
    >
      <div role="tabpanel" aria-label={TABS.find(({ id }) => id === tab)?.label}>
        {contents[tab]()}
      </div>
    </PageFrame>
  );
}

/** The settings, read anew each time the page opens. */
function useFreshSettings() {
  const { settings, load } = useSettings();
  const [isLoaded, setIsLoaded] = useState(false);
  useEffect(() => {
    void load().then(() => setIsLoaded(true));
  }, [load]);
  return { settings, isLoaded, load };
}
