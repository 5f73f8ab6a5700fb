import { ArrowRight, Check } from "lucide-react";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { classNames } from "../../widgets/classNames.ts";
import styles from "./PlanCard.module.css";
import type { PromoPlan } from "./plans.ts";

const FIELDS = [
  ["idea", "一句话创意"],
  ["hook", "开场钩子"],
  ["segments", "分镜段落"],
  ["music", "配乐建议"],
  ["framePrompt", "样帧提示词"],
] as const;

interface PlanCardProps {
  plan: PromoPlan;
  isChosen: boolean;
  onChoose: () => void;
}

export function PlanCard({ plan, isChosen, onChoose }: PlanCardProps) {
  return (
    <Card className={classNames(styles.card, isChosen && styles.chosen)}>
      <header className={styles.head}>
        <span>方向 {plan.index}</span>
        {isChosen && (
          <Badge soft tone="gold" icon={<Check />}>
            已选
          </Badge>
        )}
        <h3>{plan.title}</h3>
      </header>
      <dl className={styles.fields}>
        {FIELDS.map(([field, label]) => (
          <div key={field} className={field === "segments" ? styles.whole : undefined}>
            <dt>{label}</dt>
            <dd title={field === "framePrompt" ? plan[field] : undefined}>{plan[field] || "—"}</dd>
          </div>
        ))}
      </dl>
      <Button
        size="sm"
        className={styles.choose}
        icon={isChosen ? <Check /> : undefined}
        endIcon={isChosen ? undefined : <ArrowRight />}
        aria-pressed={isChosen}
        onClick={onChoose}
      >
        {isChosen ? "已选这个方向" : "选这个方向"}
      </Button>
    </Card>
  );
}
