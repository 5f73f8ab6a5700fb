import { useEffect } from "react";
import { useRunQuestion } from "../stores/pipelines/askToRun.ts";
import { ConfirmDialog } from "../widgets/ConfirmDialog.tsx";

/** Stands on every page: asks before a run takes the place of something. */
export function RunQuestionHost() {
  const { asked } = useRunQuestion();
  // Whoever leaves the page hasn't agreed.
  useEffect(() => () => useRunQuestion.getState().asked?.answer(null), []);
  if (!asked) return null;
  const { title, desc, confirm, other, agreed, answer } = asked;
  return (
    <ConfirmDialog
      open
      onClose={() => answer(null)}
      title={title}
      desc={desc}
      dangerText={confirm}
      onConfirm={() => answer(agreed)}
      other={other ? { text: other, onConfirm: () => answer({ resume: true }) } : undefined}
    />
  );
}
