import { Package, Plug } from "lucide-react";
import { useState } from "react";
import type { OfficialMarketItem } from "../../../../shared/types/official.ts";
import { SettingsConnectorsSection } from "../../connectors/SettingsConnectorsSection.tsx";
import { BrandMark } from "../../shell/BrandMark.tsx";
import { ProductName } from "../../shell/ProductName.tsx";
import { copyAndTell } from "../../stores/ui/copyAndTell.ts";
import { Button } from "../../widgets/Button.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Tabs } from "../../widgets/Tabs.tsx";
import { IntroBand } from "./IntroBand.tsx";
import { McpMarketDetail } from "./McpMarketDetail.tsx";
import { isMcpInstalled } from "./mcpItems.ts";
import { StoreTab } from "./StoreTab.tsx";
import { useMcpStore } from "./useMcpStore.ts";

export default function McpPage() {
  const [tab, setTab] = useState<"store" | "mine">("store");
  const [keyword, setKeyword] = useState("");
  const [detail, setDetail] = useState<OfficialMarketItem | null>(null);
  const store = useMcpStore(keyword);
  const { servers, outcome } = store;

  const tabs = [
    {
      id: "store",
      icon: <Package aria-hidden />,
      label: "砚羽 MCP 商店",
      hint: "官方市场 · 一键安装",
    },
    {
      id: "mine",
      icon: <Plug aria-hidden />,
      label: "我的连接器",
      hint: servers.length > 0 ? `${servers.length} 个已配置` : "新增 / 测试 / 调用",
    },
  ] as const;
  return (
    <PageFrame
      view={tab}
      header={
        <>
          <PageHeader
            mark={<BrandMark size={34} />}
            title="MCP 商店"
            desc="外部工具接入 Agent · stdio / http 双传输 · 官方市场一键安装"
            actions={<ProductName />}
          />
          <Tabs place="page" label="MCP 商店分页" tabs={tabs} value={tab} onChange={setTab} />
        </>
      }
    >
      <IntroBand servers={servers} />
      {tab === "store" ? (
        <StoreTab
          store={store}
          keyword={keyword}
          onSearch={setKeyword}
          onOpen={(item) => {
            setDetail(item);
            store.forgetOutcome();
          }}
          onGoMine={() => setTab("mine")}
        />
      ) : (
        <SettingsConnectorsSection
          embedded={{
            title: "我的连接器",
            desc: "本机连接器配置 · 新增 / 编辑 / 启停 / 测试 / 工具调用 / 删除（全部能力保留）",
            action: (
              <Button icon={<Package />} onClick={() => setTab("store")}>
                去商店安装
              </Button>
            ),
            onServers: store.setServers,
          }}
        />
      )}
      <McpMarketDetail
        item={detail}
        installing={store.installing}
        // An install may end when another item is on view.
        result={outcome?.id === detail?.id ? outcome : null}
        installed={isMcpInstalled(servers, detail)}
        onClose={() => setDetail(null)}
        onInstall={() => detail && void store.install(detail)}
        onCopy={(json) => void copyAndTell(json, "mcpConfig 已复制")}
        onGoMine={() => {
          setDetail(null);
          setTab("mine");
          void store.refreshServers();
        }}
      />
    </PageFrame>
  );
}
