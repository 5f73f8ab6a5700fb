import { type ReactNode, useCallback, useState } from "react";
import { ConfirmDialog } from "./ConfirmDialog.tsx";

/** Asked before something takes the place of what stands there. */
export interface Question {
  title: string;
  desc: string;
  /** The label of the button that agrees. */
  confirm: string;
  /** That of one that does it in another way, in which nothing is replaced. */
  other?: string;
}

type OnAgreed = (isOther: boolean) => unknown;

/** Does a thing after the creator has agreed, or at once when there is nothing to ask. */
export function useQuestion(): {
  ask: (question: Question | null | undefined, onAgreed: OnAgreed) => void;
  dialog: ReactNode;
} {
  const [asked, setAsked] = useState<(Question & { onAgreed: OnAgreed }) | null>(null);
  const ask = useCallback((question: Question | null | undefined, onAgreed: OnAgreed) => {
    if (question) setAsked({ ...question, onAgreed });
    else void onAgreed(false);
  }, []);
  const dialog = asked && (
    <ConfirmDialog
      open
      onClose={() => setAsked(null)}
      title={asked.title}
      desc={asked.desc}
      dangerText={asked.confirm}
      onConfirm={() => asked.onAgreed(false)}
      other={asked.other ? { text: asked.other, onConfirm: () => asked.onAgreed(true) } : undefined}
    />
  );
  return { ask, dialog };
}
