import {
  ArrowRight,
  Check,
  Clapperboard,
  type LucideIcon,
  ScrollText,
  Users,
  Video,
} from "lucide-react";
import { Badge } from "../../widgets/Badge.tsx";
import { classNames } from "../../widgets/classNames.ts";
import { IconTile } from "../../widgets/IconTile.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import type { Tone } from "../../widgets/tone.ts";
import { type Missing, useMissing } from "../../widgets/useMissing.tsx";
import type { ComicStep, ComicStepId } from "./comicSteps.ts";
import styles from "./StepCards.module.css";

const STEP_ICONS: Record<ComicStepId, LucideIcon> = {
  script: ScrollText,
  assets: Users,
  shots: Clapperboard,
  video: Video,
};

const STATES: Record<ComicStep["state"], { label: string; tone: Tone }> = {
  done: { label: "已完成", tone: "success" },
  active: { label: "进行中", tone: "gold" },
  pending: { label: "未开始", tone: "neutral" },
};

export function StepCards({
  steps,
  noShots,
  assetsOpen,
  onOpen,
}: {
  steps: readonly ComicStep[];
  /** Why the work can have none. */
  noShots: Missing;
  assetsOpen: boolean;
  onOpen: (id: ComicStepId) => void;
}) {
  const { props: withoutShots, hint } = useMissing(noShots);
  return (
    <nav className={styles.place} aria-label="漫剧流水线">
      <div className={styles.steps}>
        {steps.map(({ id, label, desc, detail, state, percent }, index) => {
          const Icon = STEP_ICONS[id];
          const { label: stateLabel, tone } = STATES[state];
          const isHere = id === "assets";
          return (
            <button
              key={id}
              type="button"
              className={classNames(styles.step, styles[state])}
              title={isHere ? "在本页展开资产库" : "进入「剧本创作」对应步骤"}
              aria-current={state === "active" ? "step" : undefined}
              aria-expanded={isHere ? assetsOpen : undefined}
              onClick={() => onOpen(id)}
              {...((id === "shots" || id === "video") && withoutShots)}
            >
              <span className={styles.head}>
                <IconTile icon={<Icon />} tone={tone} />
                <small>STEP {index + 1}</small>
                <Badge tone={tone} soft icon={state === "done" && <Check aria-hidden />}>
                  {stateLabel}
                </Badge>
              </span>
              <span className={styles.label}>
                {label}
                <ArrowRight size={16} aria-hidden />
              </span>
              <span className={styles.desc}>{desc}</span>
              <span className={styles.detail}>{detail}</span>
              <ProgressBar
                value={percent}
                tone={state === "done" ? "success" : "gold"}
                label={label}
              />
            </button>
          );
        })}
      </div>
      {hint}
    </nav>
  );
}
