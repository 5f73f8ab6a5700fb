import { Clapperboard, LayoutGrid, MessageSquare } from "lucide-react";
import { BRAND } from "../../../../shared/brand.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { Section } from "../../widgets/Section.tsx";
import { ModuleCards } from "./ModuleCards.tsx";
import styles from "./ProductPage.module.css";
import { ProfilePanel } from "./ProfilePanel.tsx";
import { useProfileGuard } from "./profileForm.ts";
import { RecentOutputs } from "./RecentOutputs.tsx";

export default function ProductPage() {
  useProfileGuard();
  return (
    <PageFrame
      className={styles.page}
      header={
        <PageHeader
          eyebrow={`功能区 · ${PAGE_LABEL.product}`}
          title="把产品讲成一支片子"
          aside={
            <>
              <Badge soft tone="success">
                可用
              </Badge>
              <Badge>v{BRAND.version}</Badge>
            </>
          }
          desc="宣传片与带货短视频的「策划前置」：先产出方案、分镜脚本和可投喂视频模型的提示词包，再交给 Remotion / 剪映 / ClipForge 出片。桌面端不内置渲染引擎，也不伪造已完成渲染。"
        />
      }
    >
      <ModuleCards />
      <ProfilePanel />
      <RecentOutputs />
      <Section
        title="也可以直接做片"
        desc={`需要边聊边改？去「${PAGE_LABEL.chat}」让 Agent 直接写脚本；已经有短剧项目？去「${PAGE_LABEL.comic}」把分镜接进画布。`}
        action={
          <>
            <Button icon={<MessageSquare />} onClick={() => go.chat()}>
              去对话
            </Button>
            <Button icon={<Clapperboard />} onClick={go.comic}>
              去{PAGE_LABEL.comic}
            </Button>
            <Button icon={<LayoutGrid />} onClick={() => go.canvas()}>
              去画布
            </Button>
          </>
        }
      />
    </PageFrame>
  );
}
