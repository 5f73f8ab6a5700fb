import {
  Camera,
  Check,
  ListTree,
  type LucideIcon,
  MessageSquareQuote,
  ScanText,
  Stethoscope,
  Users,
} from "lucide-react";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import type { WriterStepId } from "../../../shell/router.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { classNames } from "../../../widgets/classNames.ts";
import type { Tone } from "../../../widgets/tone.ts";
import { WRITER_STEPS } from "../writerSteps.ts";
import styles from "./WriterStepNav.module.css";

const STEP_ICONS: Record<WriterStepId, LucideIcon> = {
  parse: ScanText,
  diagnose: Stethoscope,
  outline: ListTree,
  characters: Users,
  dialogue: MessageSquareQuote,
  shots: Camera,
};

/** They leave nothing behind that could be done. */
const TOOL_STEPS: readonly WriterStepId[] = ["diagnose", "dialogue"];

interface StepState {
  label: string;
  tone: Tone;
}

function stateOf(id: WriterStepId, isDone: boolean | undefined, isCurrent: boolean): StepState {
  if (isDone === undefined) return { label: "…", tone: "neutral" };
  if (isDone) return { label: "已完成", tone: "success" };
  if (isCurrent) return { label: "进行中", tone: "gold" };
  if (TOOL_STEPS.includes(id)) return { label: "AI 工具", tone: "primary" };
  return { label: "未开始", tone: "neutral" };
}

export function WriterStepNav({
  step,
  done,
  onSelect,
}: {
  step: WriterStepId;
  /** Null while the work isn't known. */
  done: Readonly<Record<WriterStepId, boolean>> | null;
  onSelect: (step: WriterStepId) => void;
}) {
  return (
    <nav className={styles.nav} aria-label={`${PAGE_LABEL.scriptWriter}步骤`}>
      <header className={styles.head}>
        <h2>创作步骤</h2>
        {WRITER_STEPS.length} 个环节
      </header>
      <ol className={styles.steps}>
        {WRITER_STEPS.map(({ id, label, desc }, place) => {
          const Icon = STEP_ICONS[id];
          const isCurrent = id === step;
          const isDone = done?.[id];
          const state = stateOf(id, isDone, isCurrent);
          return (
            <li key={id}>
              <button
                type="button"
                className={classNames(styles.step, isDone && styles.done)}
                aria-current={isCurrent ? "step" : undefined}
                title={desc}
                onClick={() => onSelect(id)}
              >
                <span className={styles.number}>{isDone ? <Check aria-hidden /> : place + 1}</span>
                <span className={styles.label}>
                  <Icon aria-hidden />
                  {label}
                </span>
                <Badge tone={state.tone} className={styles.state}>
                  {state.label}
                </Badge>
                <span className={styles.desc}>{desc}</span>
              </button>
            </li>
          );
        })}
      </ol>
      <p className={styles.method}>
        方法论：<b>zevado-deruza</b> 的剧本医生 / 台词专家 / 写作节奏。所有 AI
        工具都可在自由剧本模式下使用。
      </p>
    </nav>
  );
}
