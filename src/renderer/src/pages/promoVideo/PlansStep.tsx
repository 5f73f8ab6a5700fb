import { RawReply } from "../../product/wizard/BoardPanel.tsx";
import { NextStep } from "../../product/wizard/NextStep.tsx";
import { ReplyPanel } from "../../product/wizard/ReplyPanel.tsx";
import { StudioError } from "../../studio/StudioError.tsx";
import { WholeReply } from "../../studio/WholeReply.tsx";
import { PlanCard } from "./PlanCard.tsx";
import styles from "./PlansStep.module.css";
import { promoWizard } from "./promoWizard.ts";
import type { PromoWriting } from "./usePromoWork.ts";

export function PlansStep({ work }: { work: PromoWriting }) {
  const { planPrompt, boardPrompt, plans, selectedPlan } = work;
  return (
    <ReplyPanel
      title="方案"
      desc={describe(work)}
      prompt={planPrompt}
      isLocked={planPrompt.isRunning || boardPrompt.isRunning}
      back="改需求"
      onBack={() => promoWizard.showStep(1)}
      onWrite={work.generatePlans}
      awaited="正在拆解产品、设计 4 个风格方向…"
    >
      {selectedPlan ? (
        <>
          <div className={styles.plans}>
            {plans.map((plan) => (
              <PlanCard
                key={plan.index}
                plan={plan}
                isChosen={plan === selectedPlan}
                onChoose={() => work.choosePlan(plan.index)}
              />
            ))}
          </div>
          <WholeReply text={planPrompt.reply?.text ?? ""} />
        </>
      ) : (
        <RawReply
          note="模型输出没有解析成标准方案卡，已按 Markdown 原文展示。你仍可以用这份原文生成分镜，或重新生成。"
          text={planPrompt.reply?.text ?? ""}
        />
      )}
      {boardPrompt.error && (
        <StudioError message={boardPrompt.error} onRetry={work.generateStoryboard} />
      )}
      <NextStep
        {...(selectedPlan
          ? {
              title: "下一步：生成完整分镜脚本",
              desc: `会把「${selectedPlan.title}」拆成逐镜脚本（时间 / 画面 / 文案 / 转场 / 音效）。`,
              action: "生成完整分镜脚本",
            }
          : { desc: "解析失败时按原文兜底，不丢内容。", action: "按原文生成分镜" })}
        prompt={boardPrompt}
        onWrite={work.generateStoryboard}
      />
    </ReplyPanel>
  );
}

function describe({ planPrompt, plans }: PromoWriting): string {
  if (planPrompt.isRunning) return "正在生成 4 个方向…";
  if (plans.length === 0) return "等待方案结果";
  return `共 ${plans.length} 个方向 · 选定一个后生成完整分镜脚本`;
}
