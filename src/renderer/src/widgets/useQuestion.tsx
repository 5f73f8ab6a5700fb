import { type ReactNode, useCallback, useState } from "react";
import { ConfirmDialog } from "./ConfirmDialog.tsx";

/** Asked before something takes the place of what stands there. */
export interface Question {
  title: string;
  desc: string;
  /** The label of the button that agrees. */
  confirm: string;
}

/** Does a thing after the creator has agreed, or at once when there is nothing to ask. */
export function useQuestion(): {
  ask: (question: Question | null | undefined, onAgreed: () => unknown) => void;
  dialog: ReactNode;
} {
  const [asked, setAsked] = useState<(Question & { onAgreed: () => unknown }) | null>(null);
  const ask = useCallback((question: Question | null | undefined, onAgreed: () => unknown) => {
    if (question) setAsked({ ...question, onAgreed });
    else void onAgreed();
  }, []);
  const dialog = asked && (
    <ConfirmDialog
      open
      onClose={() => setAsked(null)}
      title={asked.title}
      desc={asked.desc}
      dangerText={asked.confirm}
      onConfirm={asked.onAgreed}
    />
  );
  return { ask, dialog };
}
