import { RotateCw, Settings, X } from "lucide-react";
import { openChannelSettings } from "../pickers/ConnectChannel.tsx";
import { Button } from "../widgets/Button.tsx";
import { IconButton } from "../widgets/IconButton.tsx";
import { Notice } from "../widgets/Notice.tsx";
import { useIntoView } from "../widgets/useIntoView.ts";
import { isModelConfigError } from "./reply.ts";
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
  const isConfigError = isModelConfigError(message);
  const actions = (
    <div className={styles.actions}>
      {isConfigError && (
        <Button size="sm" icon={<Settings />} onClick={openChannelSettings}>
          去设置
        </Button>
      )}
      {onRetry && (
        <Button size="sm" icon={<RotateCw />} onClick={onRetry}>
          重试
        </Button>
      )}
      {onDismiss && <IconButton size="sm" icon={<X />} label="知道了" onClick={onDismiss} />}
    </div>
  );
  return (
    <Notice
      tone="danger"
      title={title || (isConfigError ? "还没有接入可用的模型" : "生成失败")}
      action={actions}
    >
      {message}
      {isConfigError && (
        <span className={styles.hint}>
          请到「设置 → AI 对话」接入供应商并填写 API
          Key，或登录砚羽账号自动绑定密钥；配置完成后回来重试即可。
        </span>
      )}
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
