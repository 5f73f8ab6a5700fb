import { ArrowRight } from "lucide-react";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { hasField, type IdeaPlan } from "./ideaPlans.ts";
import styles from "./PlanCard.module.css";

export function PlanCard({ plan, onApply }: { plan: IdeaPlan; onApply: () => void }) {
  const { index, title, logline, hook, opening, genre } = plan;
  const fields = [
    ["一句话梗概", logline],
    ["核心爽点", hook],
    ["开场钩子", opening],
    ["推荐体裁", genre],
  ] as const;
  return (
    <Card className={styles.card}>
      <header className={styles.head}>
        <span>方案 {index}</span>
        <h3>{title}</h3>
        {genre && (
          <Badge soft tone="gold" className={styles.genre}>
            {genre}
          </Badge>
        )}
      </header>
      {hasField(plan) ? (
        <dl className={styles.fields}>
          {fields.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value || "—"}</dd>
            </div>
          ))}
        </dl>
      ) : (
        <Markdown text={plan.body} keepLines />
      )}
      <Button size="sm" className={styles.apply} endIcon={<ArrowRight />} onClick={onApply}>
        应用到作品
      </Button>
    </Card>
  );
}
