import { WandSparkles } from "lucide-react";
import { Button } from "../../widgets/Button.tsx";
import { Card } from "../../widgets/Card.tsx";
import styles from "./NextStep.module.css";

/** The way on from a reply: what comes next, and the button that has it written. */
export function NextStep({
  title,
  desc,
  action,
  isBusy,
  onWrite,
}: {
  title?: string;
  desc: string;
  action: string;
  isBusy: boolean;
  onWrite: () => void;
}) {
  return (
    <Card className={styles.next}>
      <div>
        {title && <b>{title}</b>}
        <p>{desc}</p>
      </div>
      <Button
        variant="primary"
        icon={<WandSparkles />}
        busy={isBusy}
        busyText={title && "正在拆分镜…"}
        onClick={onWrite}
      >
        {action}
      </Button>
    </Card>
  );
}
