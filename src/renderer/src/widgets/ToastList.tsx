import styles from "./ToastList.module.css";

export type ToastKind = "success" | "error" | "info";

export interface Toast {
  id: string;
  kind: ToastKind;
  text: string;
}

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
