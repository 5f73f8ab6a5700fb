import { Button } from "./Button.tsx";
import styles from "./ToastList.module.css";

export type ToastKind = "success" | "error" | "info";

export interface ToastAction {
  label: string;
  press: () => void;
}

export interface Toast {
  id: string;
  kind: ToastKind;
  text: string;
  action?: ToastAction;
}

export function ToastList({ toasts }: { toasts: readonly Toast[] }) {
  return (
    <div className={styles.host} role="status" aria-atomic={false}>
      {toasts.map(({ id, kind, text, action }) => (
        <div key={id} className={styles.toast} data-kind={kind}>
          <p>{text}</p>
          {action && (
            <Button variant="quiet" size="sm" onClick={action.press}>
              {action.label}
            </Button>
          )}
        </div>
      ))}
    </div>
  );
}
