import { ChevronDown, ChevronUp, SearchCheck } from "lucide-react";
import type { ReviewResult } from "../../../../shared/types/project.ts";
import { Button } from "../../widgets/Button.tsx";
import { ProgressBar } from "../../widgets/ProgressBar.tsx";
import type { Tone } from "../../widgets/tone.ts";
import styles from "./ReviewBar.module.css";

function bandOf(score: number): Tone {
  if (score >= 80) return "success";
  return score >= 60 ? "gold" : "danger";
}

export function ReviewBar({
  review,
  isOpen,
  onOpen,
  onReviewAgain,
}: {
  review: ReviewResult;
  /** Folded, only the score shows. */
  isOpen: boolean;
  onOpen: (isOpen: boolean) => void;
  onReviewAgain: () => void;
}) {
  const { score, dimensions, issues, suggestion } = review;
  return (
    <section className={styles.bar} data-tone={bandOf(score)} aria-label="审校报告">
      <header className={styles.head}>
        <button type="button" aria-expanded={isOpen} onClick={() => onOpen(!isOpen)}>
          <SearchCheck size={17} aria-hidden />
          <b>审校报告</b>
          <span className={styles.score}>
            {score}
            <small>分</small>
          </span>
          {isOpen ? <ChevronDown size={16} /> : <ChevronUp size={16} />}
        </button>
        <Button size="sm" onClick={onReviewAgain}>
          重新审校
        </Button>
      </header>
      {isOpen && dimensions.length > 0 && (
        <ul className={styles.dimensions}>
          {dimensions.map(({ name, score: points, comment }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a model may give two the same name
            <li key={place} title={comment}>
              <span>
                {name} {points}
              </span>
              <ProgressBar value={points} label={name} tone="primary" />
            </li>
          ))}
        </ul>
      )}
      {isOpen && (issues.length > 0 || suggestion) && (
        <div className={styles.words}>
          {issues.length > 0 && (
            <ul>
              {issues.map((issue, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: the same sentence may come twice
                <li key={place}>{issue}</li>
              ))}
            </ul>
          )}
          {suggestion && <p>建议：{suggestion}</p>}
        </div>
      )}
    </section>
  );
}
