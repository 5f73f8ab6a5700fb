import { type ReactNode, useEffect, useLayoutEffect } from "react";
import { FieldWayBack } from "../../studio/FieldWayBack.tsx";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader, type PageHeaderProps } from "../../widgets/PageHeader.tsx";
import { StepBar, type WizardStep } from "../../widgets/StepBar.tsx";
import { useFirstFocus } from "../../widgets/useFirstFocus.ts";
import type { ProductForm } from "./briefs.ts";
import { OtherProfile } from "./OtherProfile.tsx";
import { OutdatedProduct, type Writings } from "./OutdatedProduct.tsx";
import styles from "./WizardPage.module.css";
import type { Wizard } from "./wizard.ts";

interface WizardPageProps<Form> {
  header: PageHeaderProps;
  steps: readonly WizardStep[];
  wizard: Wizard<Form>;
  writings: Writings;
  /** Above the steps. */
  note?: ReactNode;
  /** The step shown. */
  children: ReactNode;
}

export function WizardPage<Form extends ProductForm>({
  header,
  steps,
  wizard,
  writings,
  note,
  children,
}: WizardPageProps<Form>) {
  const state = wizard.use();
  const { step, maxReached, isFollowing } = state;
  useLayoutEffect(() => wizard.open(), [wizard]);
  // A storyboard that came while another page was shown is brought up too.
  const boardId = writings[1].prompt.reply?.sessionId;
  useEffect(() => {
    if (boardId) wizard.showBoard();
  }, [wizard, boardId]);

  return (
    <PageFrame view={String(step)} className={styles.wizard} header={<PageHeader {...header} />}>
      {note}
      <StepBar steps={steps} current={step} maxReached={maxReached} onSelect={wizard.showStep} />
      <OutdatedProduct wizard={wizard} writings={writings} />
      {!isFollowing && <OtherProfile onTake={wizard.takeProfile} />}
      {step === 1 && <FieldWayBack from="带入产品档案时换下的" {...wizard.wayBack(state)} />}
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
