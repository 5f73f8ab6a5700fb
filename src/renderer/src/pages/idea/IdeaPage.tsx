import { ClipboardList, WandSparkles } from "lucide-react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { StudioPanes } from "../../studio/StudioPanes.tsx";
import { useSessionPrompt } from "../../studio/useSessionPrompt.ts";
import { Button } from "../../widgets/Button.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { ConditionsPane } from "./ConditionsPane.tsx";
import { useIdeaForm } from "./ideaForm.ts";
import { composeIdeaPrompt } from "./ideaPrompt.ts";
import { PlansPane } from "./PlansPane.tsx";

export default function IdeaPage() {
  const prompt = useSessionPrompt("idea");
  const toast = useToast();

  function generate() {
    const { input } = useIdeaForm.getState();
    if (!input.topic.trim() && !input.conflict.trim()) {
      toast("至少填写「主题」或「核心冲突」，模型才有得发挥", "error");
      return;
    }
    void prompt.run("灵感设计", composeIdeaPrompt(input));
  }

  return (
    <PageFrame
      fill
      header={
        <PageHeader
          eyebrow={`小说大师 · ${PAGE_LABEL.idea}`}
          title="从一个念头，长出四个故事"
          desc="填几个关键词，AI 会给出可直接写的故事方向；挑中的方案能一键写进作品设定，落到工坊继续做章纲。"
          actions={
            <>
              <Button icon={<ClipboardList />} onClick={go.outlinePlan}>
                {PAGE_LABEL.outlinePlan}
              </Button>
              <Button icon={<WandSparkles />} onClick={go.polish}>
                {PAGE_LABEL.polish}
              </Button>
            </>
          }
        />
      }
    >
      <StudioPanes>
        <ConditionsPane prompt={prompt} onGenerate={generate} />
        <PlansPane prompt={prompt} onGenerate={generate} />
      </StudioPanes>
    </PageFrame>
  );
}
