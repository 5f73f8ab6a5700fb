import { ClipboardList, Lightbulb } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { StudioPanes } from "../../studio/StudioPanes.tsx";
import { useSessionPrompt } from "../../studio/useSessionPrompt.ts";
import { Button } from "../../widgets/Button.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import { composePolishPrompt } from "./polishPrompt.ts";
import { clearDesk, takeReply, usePolishWork } from "./polishWork.ts";
import { ResultPane } from "./ResultPane.tsx";
import { SourcePane } from "./SourcePane.tsx";

export default function PolishPage() {
  const prompt = useSessionPrompt("polish");
  const sourceField = useRef<HTMLTextAreaElement>(null);
  const toast = useToast();
  const { reply } = prompt;

  // Before the paint: otherwise the earlier result would flash up.
  useLayoutEffect(() => {
    if (reply) takeReply(reply);
  }, [reply]);

  function polish() {
    const { source, emphases } = usePolishWork.getState();
    if (!source.trim()) {
      toast("先把要润色的章节或片段粘贴到左侧", "error");
      sourceField.current?.focus();
      return;
    }
    usePolishWork.setState({ asked: source });
    void prompt.run("润色大师", composePolishPrompt(source, emphases));
  }

  function clear() {
    clearDesk();
    prompt.reset();
    sourceField.current?.focus();
  }

  return (
    <PageFrame
      fill
      header={
        <PageHeader
          eyebrow={`小说大师 · ${PAGE_LABEL.polish}`}
          title="让文字更像人写的"
          desc="保守润色：保留原意、情节与设定，只改表达。勾选侧重点后生成，结果可直接替换回作品章节。"
          actions={
            <>
              <Button icon={<Lightbulb />} onClick={go.idea}>
                {PAGE_LABEL.idea}
              </Button>
              <Button icon={<ClipboardList />} onClick={go.outlinePlan}>
                {PAGE_LABEL.outlinePlan}
              </Button>
            </>
          }
        />
      }
    >
      <StudioPanes even>
        <SourcePane field={sourceField} prompt={prompt} onPolish={polish} onClear={clear} />
        <ResultPane prompt={prompt} onPolish={polish} />
      </StudioPanes>
    </PageFrame>
  );
}
