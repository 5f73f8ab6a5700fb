import { type ReactNode, useEffect, useLayoutEffect } from "react";
import type { KeptReply } from "../../studio/promptRun.ts";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader, type PageHeaderProps } from "../../widgets/PageHeader.tsx";
import { StepBar, type WizardStep } from "../../widgets/StepBar.tsx";
import { useFirstFocus } from "../../widgets/useFirstFocus.ts";
import styles from "./WizardPage.module.css";
import type { Wizard } from "./wizard.ts";

interface WizardPageProps<Form> {
  header: PageHeaderProps;
  steps: readonly WizardStep[];
  wizard: Wizard<Form>;
  /** The newest storyboard. One that came while another page was shown is brought up too. */
  board: KeptReply | null;
  /** Above the steps. */
  note?: ReactNode;
  /** The step shown. */
  children: ReactNode;
}

export function WizardPage<Form>({
  header,
  steps,
  wizard,
  board,
  note,
  children,
}: WizardPageProps<Form>) {
  const { step, maxReached } = wizard.use();
  useLayoutEffect(() => wizard.open(), [wizard]);
  const boardId = board?.sessionId;
  useEffect(() => {
    if (boardId) wizard.showBoard(boardId);
  }, [wizard, boardId]);

  return (
    <PageFrame view={String(step)} className={styles.wizard} header={<PageHeader {...header} />}>
      {note}
      <StepBar steps={steps} current={step} maxReached={maxReached} onSelect={wizard.showStep} />
      <StepPart key={step}>{children}</StepPart>
    </PageFrame>
  );
}

/** The button that brought the step up is gone with the last one: the keyboard goes on here. */
function StepPart({ children }: { children: ReactNode }) {
  return (
    <div ref={useFirstFocus()} className={styles.wizard}>
      {children}
    </div>
  );
}
