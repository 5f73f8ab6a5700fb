import type { Toast } from "../stores/ui/ui.ts";
import styles from "./ToastList.module.css";

export function ToastList({ toasts }: { toasts: readonly Toast[] }) {
  return (
    <div className={styles.host} role="status">
      {toasts.map((toast) => (
        <div key={toast.id} className={styles.toast} data-kind={toast.kind}>
          {toast.text}
        </div>
      ))}
    </div>
  );
}
