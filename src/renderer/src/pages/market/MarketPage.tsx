import { Sparkles, Store } from "lucide-react";
import { useEffect, useState } from "react";
import { longSkillNote } from "../../../../shared/longSkill.ts";
import { skillKey } from "../../../../shared/skillKey.ts";
import { useSkills } from "../../stores/skills/skills.ts";
import { onSkillsChanged, useToast } from "../../stores/ui/ui.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { IconTile } from "../../widgets/IconTile.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Tabs } from "../../widgets/Tabs.tsx";
import { OfficialMarket } from "./official/OfficialMarket.tsx";
import { MarketDetailDrawer } from "./public/MarketDetailDrawer.tsx";
import { PublicMarket } from "./public/PublicMarket.tsx";

const TABS = [
  {
    id: "official",
    icon: <Sparkles aria-hidden />,
    label: (
      <>
        砚羽 Skill 技能市场
        <Badge soft tone="gold">
          官网
        </Badge>
      </>
    ),
  },
  { id: "thirdparty", icon: <Store aria-hidden />, label: "第三方技能市场" },
] as const;

export default function MarketPage() {
  const [tab, setTab] = useState<(typeof TABS)[number]["id"]>("official");
  const { searchMarket, loadTop, loadLocal, closeDetail, install } = useSkills();
  const toast = useToast();

  useEffect(() => {
    void searchMarket({ keyword: "", category: "全部", sort: "hot" });
    void loadTop();
    void loadLocal();
    const stop = onSkillsChanged(() => void loadLocal(true));
    return () => {
      stop();
      // The store outlives the page; its drawers don't.
      closeDetail();
      useSkills.setState({ localPreview: null });
    };
  }, [searchMarket, loadTop, loadLocal, closeDetail]);

  async function installSkill(name: string, slug: string, namespace: string) {
    const isInstalled = await install(slug, namespace);
    const skill = useSkills
      .getState()
      .local.find(({ id, namespace: place }) => id === slug && place === namespace);
    if (isInstalled) toast(`「${name}」安装成功${longSkillNote(skill)}`, "success");
    else toast("安装失败或已安装", "error");
  }

  return (
    <PageFrame
      view={tab}
      header={
        <PageHeader
          mark={<IconTile icon={<Store />} tone="primary" />}
          title="技能市场"
          desc="官方技能市场 · 第三方生态 · 连接器（MCP）"
        >
          <Tabs label="技能市场分区" tabs={TABS} value={tab} onChange={setTab} />
        </PageHeader>
      }
    >
      {tab === "official" ? (
        <OfficialMarket onOpenThirdParty={() => setTab("thirdparty")} />
      ) : (
        <PublicMarket
          onInstall={(...skill) => void installSkill(...skill)}
          onOpenOfficial={() => setTab("official")}
        />
      )}
      <SkillDrawers onInstall={(...skill) => void installSkill(...skill)} />
    </PageFrame>
  );
}

/** The detail of a market skill, or the text of a local one. */
function SkillDrawers({
  onInstall,
}: {
  onInstall: (name: string, slug: string, namespace: string) => void;
}) {
  const { detail, detailLoading, closeDetail, installing, localPreview, local } = useSkills();
  if (detail || detailLoading) {
    const { name = "", slug = "", namespace = "" } = detail ?? {};
    return (
      <MarketDetailDrawer
        detail={detail}
        loading={detailLoading}
        installing={detail !== null && installing === slug}
        onInstall={() => onInstall(name || slug, slug, namespace)}
        onClose={closeDetail}
      />
    );
  }
  if (!localPreview) return null;
  const previewed = local.find((skill) => skillKey(skill) === localPreview.id);
  return (
    <MarketDetailDrawer
      localPreview={localPreview.skillMd}
      localName={previewed?.name ?? "技能"}
      onClose={() => useSkills.setState({ localPreview: null })}
    />
  );
}
