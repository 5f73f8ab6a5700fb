import { Check, Copy } from "lucide-react";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { CutOffNote } from "../../../studio/CutOffNote.tsx";
import { WholeReply } from "../../../studio/WholeReply.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Markdown } from "../../../widgets/Markdown.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { ProgressBar } from "../../../widgets/ProgressBar.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import type { Tone } from "../../../widgets/tone.ts";
import { OverwriteNotice } from "../frame/OverwriteNotice.tsx";
import styles from "./DiagnosisReportView.module.css";
import { DIAGNOSIS_DIMENSIONS, diagnosisGrade } from "./diagnosis.ts";
import type { DiagnosisIssue, DiagnosisReport, IssueLevel } from "./diagnosisReport.ts";

const LEVELS: Record<IssueLevel, { label: string; tone: Tone }> = {
  P0: { label: "必改", tone: "danger" },
  P1: { label: "建议", tone: "warning" },
  P2: { label: "可议", tone: "neutral" },
};

const copy = (text: string, what: string) =>
  copyAndTell(text, `${what}已复制`, "复制失败，请手动选中复制");

interface DraftProps {
  report: DiagnosisReport;
  /** The reply stopped before its end. */
  cutOff: boolean;
  /** Waits for an answer before the draft takes the place of what stands in the chapter. */
  question: string | null;
  applying: boolean;
  onApply: (isSure: boolean) => void;
  onCancel: () => void;
}

export function DiagnosisReportView(props: DraftProps) {
  const { report, cutOff } = props;
  const { raw, corrected, issues, structured } = report;
  if (!structured) {
    return (
      <TitledCard
        title="诊断结论"
        aside={
          <Badge soft tone="warning">
            未识别到结构化评分
          </Badge>
        }
        desc="已按模型原文展示，可复制后自行整理。"
        action={
          <Button size="sm" icon={<Copy />} onClick={() => copy(raw, "诊断报告")}>
            复制
          </Button>
        }
      >
        {cutOff && <CutOffNote />}
        <Markdown text={raw} keepLines />
      </TitledCard>
    );
  }
  return (
    <>
      <Verdict report={report} />
      <IssueList issues={issues} hasDraft={corrected !== ""} />
      {cutOff && !corrected && <CutOffNote />}
      {corrected && <Draft {...props} />}
      <WholeReply text={raw} label="查看诊断报告 Markdown 原文" />
    </>
  );
}

function Verdict({ report }: { report: DiagnosisReport }) {
  const { score, summary, dimensions, issues, corrected, raw } = report;
  const grade = diagnosisGrade(score);
  const levels = Object.entries(LEVELS) as [IssueLevel, (typeof LEVELS)[IssueLevel]][];
  return (
    <TitledCard
      title="诊断结论"
      aside={levels.map(([level, { label, tone }]) => (
        <Badge key={level} tone={tone}>
          {level} {label} {issues.filter((issue) => issue.level === level).length}
        </Badge>
      ))}
      action={
        <>
          <Button size="sm" icon={<Copy />} onClick={() => copy(raw, "诊断报告")}>
            复制报告
          </Button>
          <Button
            size="sm"
            icon={<Copy />}
            disabled={!corrected}
            onClick={() => copy(corrected, "修正稿")}
          >
            复制修正稿
          </Button>
        </>
      }
    >
      <div className={styles.verdict} data-tone={grade.tone}>
        <p className={styles.score}>
          <b>{score ?? "—"}</b> / 100
          <span>{grade.label}</span>
        </p>
        <p className={styles.summary}>{summary || grade.hint}</p>
      </div>
      <ul className={styles.dimensions}>
        {dimensions.map(({ label, score: points, comment }, place) => (
          <li key={label}>
            <b>{label}</b>
            <span className={styles.points}>{points ?? "—"}</span>
            <ProgressBar value={points ?? 0} label={label} tone={diagnosisGrade(points).tone} />
            <p>{comment || DIAGNOSIS_DIMENSIONS[place]?.source || "—"}</p>
          </li>
        ))}
      </ul>
    </TitledCard>
  );
}

function IssueList({ issues, hasDraft }: { issues: readonly DiagnosisIssue[]; hasDraft: boolean }) {
  const sorted = issues.toSorted((a, b) => a.level.localeCompare(b.level));
  return (
    <TitledCard title="问题清单" aside={<small className={styles.faint}>按 P0 → P2 排序</small>}>
      {sorted.length === 0 && (
        <p className={styles.faint}>
          {`模型没有给出结构化问题，请查看下方${hasDraft ? "修正稿与" : ""}原始报告。`}
        </p>
      )}
      <ol className={styles.issues}>
        {sorted.map(({ level, dimension, title, evidence, advice }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the same issue may come twice
          <li key={place} data-tone={LEVELS[level].tone}>
            <div className={styles.head}>
              <Badge soft tone={LEVELS[level].tone}>
                {level} · {LEVELS[level].label}
              </Badge>
              <Badge>{dimension}</Badge>
              <b>{title}</b>
            </div>
            {evidence && (
              <blockquote>
                <small>证据</small>
                {evidence}
              </blockquote>
            )}
            {advice && (
              <p>
                <Badge soft tone="success">
                  改法
                </Badge>
                {advice}
              </p>
            )}
          </li>
        ))}
      </ol>
    </TitledCard>
  );
}

function Draft({ report, cutOff, question, applying, onApply, onCancel }: DraftProps) {
  const { corrected, isDraftOpen } = report;
  const isPart = isDraftOpen && cutOff;
  return (
    <TitledCard
      title="修正稿"
      desc="保留原场次与剧情，只修结构与表达"
      action={
        <Button
          variant="primary"
          icon={<Check />}
          busy={applying}
          busyText="套用中…"
          missing={isPart && "修正稿没有写完，不能替换正文；可以复制已有的部分，或重新诊断"}
          onClick={() => onApply(question !== null)}
        >
          一键套用修正稿
        </Button>
      }
    >
      {isDraftOpen &&
        (isPart ? (
          <CutOffNote />
        ) : (
          <Notice tone="warning">修正稿没有写到结束标记，结尾可能不完整。</Notice>
        ))}
      {question && (
        <OverwriteNotice
          confirmLabel="确认套用"
          disabled={applying}
          onConfirm={() => onApply(true)}
          onCancel={onCancel}
        >
          {question}
        </OverwriteNotice>
      )}
      <p className={styles.draft}>{corrected}</p>
    </TitledCard>
  );
}
