import { ArrowLeft, ExternalLink, Film, Shield } from "lucide-react";
import { CLIPFORGE_URL } from "../../product/references.ts";
import { WizardPage } from "../../product/wizard/WizardPage.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { openOutside } from "../../studio/openOutside.ts";
import { Button } from "../../widgets/Button.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { ProductStep } from "./ProductStep.tsx";
import { ScriptStep } from "./ScriptStep.tsx";
import { ShotsStep } from "./ShotsStep.tsx";
import { sellingWizard } from "./sellingWizard.ts";
import { SELLING_STEPS } from "./steps.ts";
import { useSellingWork } from "./useSellingWork.ts";

export default function SellingPage() {
  const step = sellingWizard.use((state) => state.step);
  const work = useSellingWork();
  return (
    <WizardPage
      wizard={sellingWizard}
      steps={SELLING_STEPS}
      writings={[
        { prompt: work.scriptPrompt, onWrite: work.generateScript },
        { prompt: work.boardPrompt, onWrite: work.generateStoryboard },
      ]}
      header={{
        eyebrow: `${PAGE_LABEL.product} · ${PAGE_LABEL.selling}`,
        title: "一张商品图，拆成能卖的镜表",
        desc: "提炼卖点 → 写 3 秒钩子与逐句口播 → 出分镜表和合规清单。产物是脚本 + 提示词包，可在剪映 / ClipForge 继续制作。",
        actions: (
          <>
            <Button icon={<ArrowLeft />} onClick={go.product}>
              返回{PAGE_LABEL.product}
            </Button>
            <Button icon={<Film />} onClick={go.promoVideo}>
              去宣传片
            </Button>
          </>
        ),
      }}
      note={
        <Notice
          icon={<Shield aria-hidden />}
          action={
            <Button
              size="sm"
              variant="quiet"
              icon={<ExternalLink />}
              onClick={() => openOutside(CLIPFORGE_URL)}
            >
              ClipForge
            </Button>
          }
        >
          本页不调用任何外部
          SaaS，也不在桌面端渲染视频：产物是带货脚本、分镜表与提示词包。商品图只在本机预览、不会上传；需要成片时在剪映
          / ClipForge / 豆包网页继续制作。
        </Notice>
      }
    >
      {step === 1 && <ProductStep prompt={work.scriptPrompt} onGenerate={work.generateScript} />}
      {step === 2 && <ScriptStep work={work} />}
      {step === 3 && <ShotsStep work={work} />}
    </WizardPage>
  );
}
