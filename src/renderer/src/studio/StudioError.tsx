import { RotateCw, X } from "lucide-react";
import { remedyFor } from "../../../shared/modelRemedies.ts";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { Notice } from "../widgets/Notice.tsx";
import { useIntoView } from "../widgets/useIntoView.ts";
import { RemedyButton } from "./RemedyButton.tsx";
import styles from "./StudioError.module.css";

interface StudioErrorProps {
  message: string;
  /** Makes the same thing again. */
  onRetry?: () => void;
  title?: string;
  onDismiss?: () => void;
}

/** Why a studio's model run failed, and what to do about it. */
export function StudioError({ message, onRetry, title, onDismiss }: StudioErrorProps) {
  const actions = (
    <div className={styles.actions}>
      <RemedyButton message={message} />
      {onRetry && (
        <Button size="sm" icon={<RotateCw />} onClick={onRetry}>
          重试
        </Button>
      )}
      {onDismiss && <IconButton size="sm" icon={<X />} label="知道了" onClick={onDismiss} />}
    </div>
  );
  return (
    <Notice tone="danger" title={title || remedyFor(message)?.title || "生成失败"} action={actions}>
      {message}
    </Notice>
  );
}

/** The same below a long text or form: it comes into view. */
export function StudioErrorInView(props: StudioErrorProps) {
  const box = useIntoView<HTMLDivElement>();
  return (
    <div ref={box}>
      <StudioError {...props} />
    </div>
  );
}
