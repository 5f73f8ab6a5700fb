/*
 * Joins the store of connectors and the connectors of this machine as two tabs under one header.
 * One useMcpStore call serves both tabs, the band and the dialog, so an install in the store and
 * an edit in the other tab show up in the same server list. The dialog stands outside the tabs and
 * is governed by the id of the chosen item.
 */
import { Package, Plug } from "lucide-react";
import { useState } from "react";
import { SettingsConnectorsSection } from "../../connectors/SettingsConnectorsSection.tsx";
import { BrandMark } from "../../shell/BrandMark.tsx";
import { ProductName } from "../../shell/ProductName.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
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
  // Kept here and not in the tabs, since the band's neighbours and the dialog switch it too.
  const [tab, setTab] = useState<"store" | "mine">("store");
  const [keyword, setKeyword] = useState("");
  // Holds the id, not the item, so that the dialog shows the new data when an install replaces the
  // entry in items.
  const [detailId, setDetailId] = useState<string | null>(null);
  const store = useMcpStore(keyword);
  const { items, servers, outcome } = store;
  // Searches all items, not the visible ones, so a keyword can't close the dialog. If a reload no
  // longer brings the id, detail becomes null and the dialog goes away.
  const detail = items.find(({ id }) => id === detailId) ?? null;

  const tabs = [
    {
      id: "store",
      icon: <Package aria-hidden />,
      label: `砚羽 ${PAGE_LABEL.mcp}`,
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
            title={PAGE_LABEL.mcp}
            desc="外部工具接入 · stdio / http 双传输 · 官方市场一键安装"
            actions={<ProductName />}
          />
          <Tabs
            place="page"
            label={`${PAGE_LABEL.mcp}分页`}
            tabs={tabs}
            value={tab}
            onChange={setTab}
          />
        </>
      }
    >
      <IntroBand servers={servers} />
      {tab === "store" ? (
        <StoreTab
          store={store}
          keyword={keyword}
          onSearch={setKeyword}
          onOpen={({ id }) => {
            // An outcome carries its item's id, so without the forgetting below, opening the same
            // item again would show the message of its last install.
            setDetailId(id);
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
        onClose={() => setDetailId(null)}
        onInstall={() => detail && void store.install(detail)}
        onCopy={(json) => void copyAndTell(json, "mcpConfig 已复制")}
        onGoMine={() => {
          // The dialog would otherwise stay open over the other tab.
          setDetailId(null);
          setTab("mine");
          void store.refreshServers();
        }}
      />
    </PageFrame>
  );
}
