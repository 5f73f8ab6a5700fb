import { linesOf } from "../../../../shared/text.ts";
import { article } from "./articleSample.ts";
import { ideaPlans, polishedText } from "./novelSamples.ts";
import { promoPlans, promoStoryboard, sellingScript, sellingStoryboard } from "./productSamples.ts";
import { characterCards, diagnosis, outline, rewrittenDialogue } from "./scriptSamples.ts";

/** A studio's prompt begins with who the model is to be. Each sample has the form that the prompt asks for. */
const SAMPLES: Record<string, (prompt: string) => string> = {
  小说策划: ideaPlans,
  润色编辑: polishedText,
  分集策划: outline,
  人物设定师: characterCards,
  台词专家: rewrittenDialogue,
  剧本医生: diagnosis,
  自媒体主编: article,
  广告导演: promoPlans,
  宣传片分镜师: promoStoryboard,
  带货短视频编导: sellingScript,
  带货短视频分镜师: sellingStoryboard,
};

/** What a studio gets for its prompt; null where none has such a prompt. */
export function studioReply(prompt: string): string | null {
  const [role = ""] = linesOf(prompt);
  const asked = Object.keys(SAMPLES).find((name) => role.includes(name));
  return (asked && SAMPLES[asked]?.(prompt)) || null;
}
