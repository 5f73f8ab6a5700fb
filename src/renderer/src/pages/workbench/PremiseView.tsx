import { NotebookPen } from "lucide-react";
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from "react";
import { useStore } from "zustand";
import type { Project } from "../../../../shared/types/project.ts";
import type { TextEditorHandle } from "../../editor/TextEditor.tsx";
import { premiseSaver, replacedPremise } from "../../stores/projects/premise.ts";
import { isPremiseScript } from "../../stores/projects/premiseScript.ts";
import { ReplacedPremise } from "../../studio/ReplacedPremise.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { Field } from "../../widgets/Field.tsx";
import { TextArea } from "../../widgets/TextField.tsx";
import styles from "./PremiseView.module.css";
import { useNextStep } from "./useNextStep.ts";

/** A save follows each pause in typing. */
const PAUSE_MS = 600;

/** What the work is made from, and what comes next, as long as no chapter is open. */
export function PremiseView({ ref, project }: { ref: Ref<TextEditorHandle>; project: Project }) {
  const area = useRef<HTMLTextAreaElement>(null);
  const { text, failure, type } = usePremise(project);
  const step = useNextStep(project)(null);
  useImperativeHandle(ref, () => ({ focus: () => area.current?.focus() }), []);

  return (
    <div className={styles.view}>
      <Field
        label="作品设定"
        hint="大纲、角色卡和世界观都照它生成。改动会自动保存。"
        error={failure && `还没有存上，会接着再试：${failure}`}
      >
        <TextArea
          ref={area}
          className={styles.text}
          savedBy={premiseSaver}
          rows={6}
          placeholder="主角是谁？处境如何？最大的冲突 / 爽点是什么？"
          value={text}
          onChange={type}
        />
      </Field>
      {replacedPremise(project) !== undefined && (
        <ReplacedPremise projectId={project.id}>设定换过，原来的还留着。</ReplacedPremise>
      )}
      {!isPremiseScript(project) && (
        <div className={styles.next}>
          <EmptyState
            icon={<NotebookPen size={24} />}
            title={step ? "从大纲开始" : "选择一个章节开始创作"}
            desc={
              step ||
              `选择左侧的${project.kind === "novel" ? "章节" : "集"}，再从「创作流水线」开始一键生成。`
            }
          />
        </div>
      )}
    </div>
  );
}

/** The premise as it is typed; what is written elsewhere shows as soon as all of it is stored. */
function usePremise(project: Project) {
  const { id, premise } = project;
  const [typed, setTyped] = useState(() => premiseSaver.unsaved(id) ?? "");
  const save = useStore(premiseSaver.saves, (saves) => saves[id]);
  useEffect(() => () => void premiseSaver.flush(id), [id]);
  return {
    text: save?.unsaved ? typed : premise,
    failure: save?.failure,
    type(text: string) {
      premiseSaver.open(project);
      setTyped(text);
      premiseSaver.change(id, () => text, PAUSE_MS);
    },
  };
}
