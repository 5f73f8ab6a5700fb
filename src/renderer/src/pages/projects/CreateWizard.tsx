import { ArrowLeft, ArrowRight, Check } from "lucide-react";
import { useState } from "react";
import { go } from "../../shell/router.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import styles from "./CreateWizard.module.css";
import { missingBasics, toProjectInit, typedWork } from "./wizardForm.ts";
import { BasicsStep, ConfirmStep, KindStep } from "./wizardSteps.tsx";

const STEPS = ["选择体裁", "基本设定", "确认创建"] as const;

export function CreateWizard({ onClose }: { onClose: () => void }) {
  const form = typedWork.use();
  // What was typed before is there again, right where it was typed.
  const [step, setStep] = useState(form.title || form.premise ? 2 : 1);
  const [busy, setBusy] = useState(false);
  const create = useProjects((state) => state.create);
  const toast = useToast();

  async function finish() {
    setBusy(true);
    const project = await create(toProjectInit(form));
    setBusy(false);
    if (!project) {
      toast("创建失败，请重试", "error");
      return;
    }
    toast(`《${project.title}》已创建，进入工坊开始创作`, "success");
    typedWork.clear();
    onClose();
    go.workbench(project.id);
  }

  const back =
    step === 1 ? (
      <Button
        onClick={() => {
          typedWork.clear();
          onClose();
        }}
      >
        取消
      </Button>
    ) : (
      <Button icon={<ArrowLeft />} disabled={busy} onClick={() => setStep(step - 1)}>
        上一步
      </Button>
    );
  const forth =
    step === 3 ? (
      <Button variant="primary" icon={<Check />} busy={busy} busyText="创建中…" onClick={finish}>
        确认创建
      </Button>
    ) : (
      <Button
        variant="primary"
        endIcon={<ArrowRight />}
        missing={step === 2 && missingBasics(form)}
        onClick={() => setStep(step + 1)}
      >
        下一步
      </Button>
    );

  return (
    <Modal
      open
      onClose={() => {
        if (!busy) onClose();
      }}
      title="新建作品"
      width="narrow"
      footer={
        <>
          {back}
          {forth}
        </>
      }
    >
      <div className={styles.progress} aria-hidden>
        {STEPS.map((name, index) => (
          <span
            key={name}
            data-state={index + 1 < step ? "done" : index + 1 === step ? "current" : undefined}
          />
        ))}
      </div>
      <p className={styles.caption} role="status">
        第 {step} 步 / 共 3 步 · {STEPS[step - 1]}
      </p>
      <div key={step} className={styles.step}>
        {step === 1 && <KindStep form={form} onChange={typedWork.change} />}
        {step === 2 && <BasicsStep form={form} onChange={typedWork.change} />}
        {step === 3 && <ConfirmStep form={form} />}
      </div>
    </Modal>
  );
}
