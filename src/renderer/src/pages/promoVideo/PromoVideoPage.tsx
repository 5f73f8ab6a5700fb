import { ArrowLeft, ShoppingBag } from "lucide-react";
import { WizardPage } from "../../product/wizard/WizardPage.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { Button } from "../../widgets/Button.tsx";
import { PlansStep } from "./PlansStep.tsx";
import { promoWizard } from "./promoWizard.ts";
import { RequestStep } from "./RequestStep.tsx";
import { ShotsStep } from "./ShotsStep.tsx";
import { PROMO_STEPS } from "./steps.ts";
import { usePromoWork } from "./usePromoWork.ts";

export default function PromoVideoPage() {
  const step = promoWizard.use((state) => state.step);
  const work = usePromoWork();
  return (
    <WizardPage
      wizard={promoWizard}
      steps={PROMO_STEPS}
      writings={[
        { prompt: work.planPrompt, onWrite: work.generatePlans },
        { prompt: work.boardPrompt, onWrite: work.generateStoryboard },
      ]}
      header={{
        eyebrow: `${PAGE_LABEL.product} · ${PAGE_LABEL.promoVideo}制作`,
        title: "一句话，拆成可拍的分镜",
        desc: "先定需求，再让 AI 给 4 个方向，选定后拆成完整分镜与提示词包；逐镜去豆包生成素材，或用 Remotion 在外部渲染。本页不产出成片。",
        actions: (
          <>
            <Button icon={<ArrowLeft />} onClick={go.product}>
              返回{PAGE_LABEL.product}
            </Button>
            <Button icon={<ShoppingBag />} onClick={go.selling}>
              去{PAGE_LABEL.selling}
            </Button>
          </>
        ),
      }}
    >
      {step === 1 && <RequestStep prompt={work.planPrompt} onGenerate={work.generatePlans} />}
      {step === 2 && <PlansStep work={work} />}
      {step === 3 && <ShotsStep work={work} />}
    </WizardPage>
  );
}
