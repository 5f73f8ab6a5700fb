/*
 * Tells the user that no skill matched and offers other keywords or the official market as the
 * next step.
 */
import { Sparkles } from "lucide-react";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";

/**
 * Without the callback the card has no button, though its text still mentions the official market.
 */
export function MarketEmpty({ onOpenOfficial }: { onOpenOfficial?: () => void }) {
  return (
    <EmptyCard
      icon={<Sparkles aria-hidden />}
      title="没有找到匹配的技能"
      desc="换个关键词试试（如「短剧」「分镜」「写作」），或切换分类；也可以去「砚羽 Skill 技能市场」浏览官网官方技能。"
      action={
        onOpenOfficial && (
          <Button icon={<Sparkles />} onClick={onOpenOfficial}>
            去砚羽 Skill 技能市场
          </Button>
        )
      }
    />
  );
}
