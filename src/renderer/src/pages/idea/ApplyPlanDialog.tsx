import { useId, useState } from "react";
import { messageOf } from "../../../../shared/messageOf.ts";
import type { Project, ProjectBrief } from "../../../../shared/types/project.ts";
import { api } from "../../api/bridge.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { go } from "../../shell/router.ts";
import { writePremise } from "../../stores/projects/premise.ts";
import { useProjects } from "../../stores/projects/projects.ts";
import { workOption } from "../../stores/projects/writableWorks.ts";
import { useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form } from "../../widgets/Form.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { Select } from "../../widgets/Select.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import styles from "./ApplyPlanDialog.module.css";
import { useIdeaForm } from "./ideaForm.ts";
import { type IdeaPlan, ideaPlanToPremise } from "./ideaPlans.ts";
import { IDEA_TARGETS, type IdeaKind } from "./newWork.ts";

const KIND_OPTIONS = [
  { value: "novel", label: "长篇小说（卷 / 章）" },
  { value: "short_drama", label: "短剧（集 / 场 / 镜）" },
] as const;

const NO_WORKS = "还没有可写入的作品，切换到「新建作品」即可边建边写。";

interface ApplyPlanDialogProps {
  /** None when the reply has no plans: its beginning is written then. */
  plan: IdeaPlan | undefined;
  reply: string;
  /** What an existing work may be chosen from. */
  works: readonly ProjectBrief[];
  onClose: () => void;
}

export function ApplyPlanDialog({ plan, reply, works, onClose }: ApplyPlanDialogProps) {
  const [isNew, setIsNew] = useState(works.length === 0);
  const [targetId, setTargetId] = useState("");
  const [title, setTitle] = useState(
    () => plan?.title ?? useIdeaForm.getState().input.topic.trim(),
  );
  const [kind, setKind] = useState<IdeaKind>("novel");
  const [isApplying, setIsApplying] = useState(false);
  const formId = useId();
  const toast = useToast();
  const premise = ideaPlanToPremise(plan, reply);
  const target = works.find(({ id }) => id === targetId);

  async function writeInto(id: string): Promise<Project> {
    const project = await writePremise(id, premise);
    toast("已写入作品设定", "success");
    return project;
  }

  async function createWork(): Promise<Project> {
    const name = title.trim() || plan?.title || "灵感故事";
    const project = await api.projects.create({
      kind,
      title: name,
      premise,
      target: IDEA_TARGETS[kind],
    });
    toast(`《${project.title}》已创建，正在进入工坊`, "success");
    return project;
  }

  async function apply() {
    if (!premise) return toast("没有可写入的方案内容", "error");
    if (!isNew && !target) return toast("请选择要写入的作品", "error");
    setIsApplying(true);
    try {
      const project = await (isNew || !target ? createWork() : writeInto(target.id));
      void useProjects.getState().loadBriefs();
      onClose();
      go.workbench(project.id);
    } catch (error) {
      toast(messageOf(error, "写入失败，请重试"), "error");
    } finally {
      setIsApplying(false);
    }
  }

  return (
    <Modal
      open
      title="应用到作品"
      onClose={() => {
        if (!isApplying) onClose();
      }}
      footer={
        <>
          {!isNew && target?.premise && <p>换下的设定会留在{PAGE_LABEL.idea}，可以换回来。</p>}
          <Button disabled={isApplying} onClick={onClose}>
            取消
          </Button>
          <Button
            variant="primary"
            busy={isApplying}
            busyText="写入中…"
            missing={!isNew && !target && "请选择要写入的作品"}
            type="submit"
            form={formId}
          >
            {isNew ? "新建并进入工坊" : "写入并进入工坊"}
          </Button>
        </>
      }
    >
      <Form id={formId} onSubmit={apply}>
        <div className={styles.modes}>
          <Chip
            pressed={!isNew}
            disabled={works.length === 0}
            title={works.length === 0 ? NO_WORKS : undefined}
            onClick={() => setIsNew(false)}
          >
            写入现有作品
          </Chip>
          <Chip pressed={isNew} onClick={() => setIsNew(true)}>
            新建作品
          </Chip>
        </div>
        {isNew ? (
          <>
            <Field label="新作品名">
              <TextField value={title} placeholder="默认取方案标题" onChange={setTitle} />
            </Field>
            <Field label="体裁">
              <Select value={kind} options={KIND_OPTIONS} onChange={setKind} />
            </Field>
          </>
        ) : (
          <>
            <Field label="目标作品" hint="会把下面这段设定覆盖写入作品的「一句话设定」。">
              <Select
                value={targetId}
                options={[{ value: "", label: "选择作品…" }, ...works.map(workOption)]}
                onChange={setTargetId}
              />
            </Field>
            {target?.premise && <Premise label="将被覆盖的设定" text={target.premise} isReplaced />}
          </>
        )}
        <Premise
          label="将写入的设定"
          text={premise || "（暂无可写入内容）"}
          hint={plan && `来自方案 ${plan.index} · ${plan.title}`}
        />
      </Form>
    </Modal>
  );
}

function Premise({
  label,
  text,
  hint,
  isReplaced = false,
}: {
  label: string;
  text: string;
  hint?: string;
  isReplaced?: boolean;
}) {
  return (
    <div className={styles.premise} data-replaced={isReplaced || undefined}>
      <p>{label}</p>
      <blockquote>{text}</blockquote>
      {hint && <small>{hint}</small>}
    </div>
  );
}
