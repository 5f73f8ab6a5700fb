import { BookOpen, Lightbulb, RotateCw } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import type { ProjectBrief } from "../../../../shared/types/project.ts";
import { scrollToStart } from "../../browser/scrollToStart.ts";
import { useWritableWorks } from "../../stores/projects/writableWorks.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { CopyButton } from "../../studio/CopyButton.tsx";
import { CutOffNote } from "../../studio/CutOffNote.tsx";
import { GrowingReply } from "../../studio/GrowingReply.tsx";
import { ReplacedPremise } from "../../studio/ReplacedPremise.tsx";
import { ReplyAwaited } from "../../studio/ReplyAwaited.tsx";
import { RunBadge } from "../../studio/RunBadge.tsx";
import { StudioError } from "../../studio/StudioError.tsx";
import { StudioPane } from "../../studio/StudioPanes.tsx";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { WholeReply } from "../../studio/WholeReply.tsx";
import { Button } from "../../widgets/Button.tsx";
import { CardGrid } from "../../widgets/CardGrid.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { Note } from "../../widgets/Note.tsx";
import { ApplyPlanDialog } from "./ApplyPlanDialog.tsx";
import { FIRST_EXAMPLE } from "./ideaExamples.ts";
import { fillIdea } from "./ideaForm.ts";
import { type IdeaPlan, parseIdeaPlans } from "./ideaPlans.ts";
import { PlanCard } from "./PlanCard.tsx";
import styles from "./PlansPane.module.css";

const STATUS_TEXT = {
  idle: "等待开始",
  running: "构思中",
  done: "已生成",
  error: "生成失败",
} as const;

interface PlansPaneProps {
  prompt: SessionPromptHandle;
  onGenerate: () => void;
}

export function PlansPane({ prompt, onGenerate }: PlansPaneProps) {
  const { status, error, isRunning, reply, sessionId } = prompt;
  const whole = isRunning ? null : reply;
  const text = whole?.text ?? prompt.text;
  const plans = useMemo(() => parseIdeaPlans(whole?.text ?? ""), [whole]);
  const works = useWritableWorks();
  const toast = useToast();
  /** What the dialog applies: a plan, or the beginning of a reply without plans. */
  const [applied, setApplied] = useState<{ plan: IdeaPlan | undefined } | null>(null);
  const top = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (status === "done") scrollToStart(top.current);
  }, [status]);

  function apply(plan = plans[0]) {
    if (text.trim()) setApplied({ plan });
    else toast("还没有可应用的方案，先点「生成灵感方案」", "error");
  }

  return (
    <StudioPane
      title="灵感方案"
      aside={<RunBadge status={status} texts={STATUS_TEXT} />}
      actions={
        <>
          <Button
            size="sm"
            variant="quiet"
            icon={<RotateCw />}
            disabled={isRunning || !text}
            onClick={onGenerate}
          >
            重新生成
          </Button>
          <CopyButton key={sessionId} text={text} done="灵感方案已复制" />
        </>
      }
      foot={
        <>
          {plans.length > 0 ? `已解析 ${plans.length} 个方案` : "生成后可一键落成作品"}
          <Button
            className={styles.apply}
            icon={<BookOpen />}
            disabled={isRunning}
            missing={!whole && "还没有可应用的方案，先点「生成灵感方案」"}
            onClick={() => apply()}
          >
            应用到作品
          </Button>
        </>
      }
    >
      <div ref={top} className={styles.plans}>
        <ReplacedPremises works={works} />
        {status === "idle" && (
          <EmptyState
            icon={<Lightbulb size={24} />}
            title="还没有生成方案"
            desc="左侧填好创作条件（至少“主题”或“核心冲突”），点「生成灵感方案」；喜欢的方向可一键写入作品设定。"
            action={<Button onClick={() => fillIdea(FIRST_EXAMPLE)}>试试示例条件</Button>}
          />
        )}
        {error && <StudioError message={error} onRetry={onGenerate} />}
        {isRunning && !text && (
          <ReplyAwaited
            label="正在拆解条件、设计故事方向…"
            groups={[
              [34, 92, 86, 60],
              [30, 88, 74],
            ]}
          />
        )}
        {whole?.cutOff && <CutOffNote />}
        {plans.length > 0 ? (
          <>
            <Note>共 {plans.length} 个方向 · 每个方案都可以直接写入作品设定</Note>
            <CardGrid>
              {plans.map((plan, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: two plans may share their number
                <PlanCard key={place} plan={plan} onApply={() => apply(plan)} />
              ))}
            </CardGrid>
            <WholeReply text={text} />
          </>
        ) : (
          text && (isRunning ? <GrowingReply text={text} /> : <Markdown text={text} keepLines />)
        )}
        {whole && plans.length === 0 && (
          <Note>
            这段结果不是标准四段式方案，已按 Markdown 原样展示；「应用到作品」会取开头一段作为设定。
          </Note>
        )}
      </div>
      {applied && (
        <ApplyPlanDialog
          plan={applied.plan}
          reply={text}
          works={works}
          onClose={() => setApplied(null)}
        />
      )}
    </StudioPane>
  );
}

function ReplacedPremises({ works }: { works: readonly ProjectBrief[] }) {
  return works
    .filter(({ keptPremise }) => keptPremise)
    .map(({ id, title }) => (
      <ReplacedPremise key={id} projectId={id}>
        《{title}》换过设定，原来的还留着。
      </ReplacedPremise>
    ));
}
