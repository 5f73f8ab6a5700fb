import { useMemo } from "react";
import { cutText } from "../../../../shared/text.ts";
import { takeTypedPoint } from "../../product/typedPoint.ts";
import { useWizardPrompts } from "../../product/wizard/useWizardPrompts.ts";
import { writeReply } from "../../product/wizard/writeReply.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { promptRun, type StoredReply } from "../../studio/promptRun.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { type PromoPlan, parsePromoPlans } from "./plans.ts";
import { promoWizard, useChosenPlan } from "./promoWizard.ts";
import { composePromoPlanPrompt, composePromoStoryboardPrompt } from "./prompts.ts";
import { type PromoShot, parseStoryboard } from "./storyboard.ts";

/** What the model wrote for the film, and what has it write. */
export interface PromoWriting {
  planPrompt: SessionPromptHandle;
  boardPrompt: SessionPromptHandle;
  plans: PromoPlan[];
  selectedPlan: PromoPlan | null;
  shots: PromoShot[];
  choosePlan(index: number): void;
  generatePlans(): void;
  generateStoryboard(): void;
}

export function usePromoWork(): PromoWriting {
  const [planPrompt, boardPrompt] = useWizardPrompts(promoWizard);
  const chosen = useChosenPlan();
  const toast = useToast();
  const planReply = planPrompt.reply;
  const planText = planReply?.text;
  const boardText = boardPrompt.reply?.text;
  const plans = useMemo(() => parsePromoPlans(planText), [planText]);
  const shots = useMemo(() => parseStoryboard(boardText), [boardText]);
  const isOwnChoice = planReply !== null && planReply.sessionId === chosen.sessionId;
  const selectedPlan =
    plans.find(({ index }) => isOwnChoice && index === chosen.index) ?? plans[0] ?? null;

  function generatePlans() {
    takeTypedPoint(promoWizard);
    const { form } = promoWizard.briefOf(null);
    if (!form.productName.trim() && !form.intro.trim()) {
      toast("至少填写「产品名」或「一句话介绍」，模型才有得写", "error");
      return;
    }
    promoWizard.showStep(2);
    void writeReply(planPrompt.run, {
      session: "产品宣传片方案",
      prompt: composePromoPlanPrompt(form),
      source: promoWizard.source(),
      output: { kind: "promo", title: `${form.productName || "未命名产品"} · 宣传片方案` },
      onWritten: promoWizard.forgetBoardError,
      isRead: (reply) => parsePromoPlans(reply).length > 0,
      unread: "方案已生成，但没有解析成卡片，已按 Markdown 原文展示",
      failed: "方案生成失败，可在右侧重试",
    });
  }

  function generateStoryboard() {
    const plan = selectedPlan ?? (planReply && planFromReply(planReply.text));
    if (!plan) {
      toast("先选一个方案方向", "error");
      return;
    }
    const ownReply = planReply && withNewName(planReply);
    const { form } = promoWizard.briefOf(ownReply);
    const source = promoWizard.source(ownReply);
    replacePlans(planReply, ownReply);
    void writeReply(boardPrompt.run, {
      session: "产品宣传片分镜脚本",
      prompt: composePromoStoryboardPrompt(form, plan),
      source,
      output: { kind: "promo", title: `${form.productName || "未命名产品"} · 分镜脚本` },
      isRead: (reply) => parseStoryboard(reply).length > 0,
      unread: "分镜原文已生成，但没解析成表格；可复制原文或重试",
      failed: "分镜生成失败，可重试",
    }).then(() => {
      // One that failed leaves the last storyboard, and these are its plans.
      const board = promptRun(promoWizard.runs[1]).state.getState().reply;
      if (board?.source !== source) replacePlans(ownReply, planReply);
    });
  }

  return {
    planPrompt,
    boardPrompt,
    plans,
    selectedPlan,
    shots,
    choosePlan: (index) =>
      useChosenPlan.setState({ index, sessionId: planReply?.sessionId ?? null }),
    generatePlans,
    generateStoryboard,
  };
}

/** Plans for an idea alone become those of the product that the creator has named since. */
function withNewName(plans: StoredReply): StoredReply {
  const then = promoWizard.briefOf(plans).form;
  const now = promoWizard.briefOf(null).form;
  const isNamedNow = !then.productName.trim() && now.productName.trim();
  if (!isNamedNow || then.intro.trim() !== now.intro.trim()) return plans;
  return { ...plans, source: promoWizard.source() };
}

function replacePlans(before: StoredReply | null, now: StoredReply | null): void {
  const { state } = promptRun(promoWizard.runs[0]);
  state.setState(({ reply }) => ({ reply: reply === before ? now : reply }));
}

/** For a reply in which no direction was found: all of it is one. */
function planFromReply(reply: string): PromoPlan {
  return {
    index: 0,
    title: "按原文方案",
    idea: cutText(reply, 400),
    hook: "",
    segments: cutText(reply, 1600),
    music: "",
    framePrompt: "",
    raw: reply,
  };
}
