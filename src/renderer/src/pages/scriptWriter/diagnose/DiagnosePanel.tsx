import { BookOpenText, Eraser, Stethoscope } from "lucide-react";
import { useMemo, useState } from "react";
import { create } from "zustand";
import { messageOf } from "../../../../../shared/messageOf.ts";
import { withPlainBreaks } from "../../../editor/outsideText.ts";
import { putIntoChapter } from "../../../stores/projects/putIntoChapter.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { StudioErrorInView } from "../../../studio/StudioError.tsx";
import { useSessionPrompt } from "../../../studio/useSessionPrompt.ts";
import { countWords } from "../../../text/format.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyCard } from "../../../widgets/EmptyCard.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { ReplyStream } from "../frame/ReplyStream.tsx";
import { TextFoot } from "../frame/TextFoot.tsx";
import { useReplyInView } from "../frame/useReplyInView.ts";
import { ScriptField } from "../ScriptField.tsx";
import { markStored, useScriptText } from "../scriptTexts.ts";
import { buildWriterContext } from "../writerContext.ts";
import { panelKey, type WriterPanelProps } from "../writerPanel.ts";
import styles from "./DiagnosePanel.module.css";
import { DiagnosisReportView } from "./DiagnosisReportView.tsx";
import { DIAGNOSIS_DIMENSIONS, DIAGNOSIS_SCOPE_TEXT, type DiagnosisScope } from "./diagnosis.ts";
import { composeDiagnosisPrompt } from "./diagnosisPrompt.ts";
import { parseDiagnosisReport } from "./diagnosisReport.ts";

const SCOPES = Object.entries(DIAGNOSIS_SCOPE_TEXT).map(([value, label]) => ({
  value: value as DiagnosisScope,
  label,
}));

const useScope = create<{ scope: DiagnosisScope }>(() => ({ scope: "episode" }));

/** Has any text examined, and takes over the corrected draft. */
export function DiagnosePanel({ project, chapter }: WriterPanelProps) {
  const key = panelKey("diagnose", { project, chapter });
  const script = useScriptText(key, chapter?.content);
  const prompt = useSessionPrompt(`scriptWriter/${key}`);
  const { scope } = useScope();
  const [isAsking, setAsking] = useState(false);
  const [isApplying, setApplying] = useState(false);
  const toast = useToast();
  const { isRunning, reply, error } = prompt;
  const report = useMemo(() => (reply ? parseDiagnosisReport(reply.text) : null), [reply]);
  const reportBox = useReplyInView(reply);

  function change(text: string) {
    setAsking(false);
    script.change(text);
  }

  function run() {
    if (!script.text.trim()) {
      toast("先粘贴剧本，或点「读取当前章节」", "error");
      return;
    }
    setAsking(false);
    const context = buildWriterContext(project, chapter);
    void prompt.run(
      `剧本诊断 · ${project?.title || "自由剧本"}`,
      composeDiagnosisPrompt({ text: script.text, context, scope }),
    );
  }

  function replacesText(draft: string): boolean {
    const present = withPlainBreaks(chapter?.content ?? "").trim();
    return present !== "" && present !== draft;
  }

  async function applyCorrected(isSure: boolean) {
    const draft = report?.corrected;
    if (!draft) return;
    if (!project || !chapter) {
      change(draft);
      toast("已套用到编辑区（自由剧本模式不写回作品）", "success");
      return;
    }
    if (!isSure && replacesText(draft)) {
      setAsking(true);
      return;
    }
    setApplying(true);
    try {
      await putIntoChapter(project.id, { chapterId: chapter.id, text: draft, isDraft: true });
      change(draft);
      markStored(key, draft);
      toast("修正稿已套用到本集正文", "success");
    } catch (error) {
      toast(messageOf(error, "套用失败"), "error");
    }
    setApplying(false);
  }

  return (
    <div className={styles.panel}>
      <TitledCard
        title="剧本诊断 · 六维体检"
        action={
          <>
            <Select
              size="sm"
              aria-label="诊断粒度"
              value={scope}
              options={SCOPES}
              onChange={(scope) => useScope.setState({ scope })}
            />
            <Button
              size="sm"
              icon={<BookOpenText />}
              disabled={!chapter}
              onClick={() => {
                setAsking(false);
                script.readStored();
              }}
            >
              读取当前章节
            </Button>
          </>
        }
      >
        <ul className={styles.dimensions} aria-label="诊断维度">
          {DIAGNOSIS_DIMENSIONS.map(({ id, label, source }) => (
            <li key={id}>
              <Badge title={source}>{label}</Badge>
            </li>
          ))}
        </ul>
        <ScriptField
          textKey={key}
          text={script.text}
          onChange={change}
          lines={12}
          label="待诊断文本"
          placeholder="粘贴需要诊断的剧本 / 大纲 / 单场片段；也可以点右上角「读取当前章节」。"
        />
        <TextFoot
          about={
            <>
              {countWords(script.text).toLocaleString("zh-CN")} 字
              <span>诊断维度：结构 / 节奏 / 人物动机 / 对白 / 钩子 / 合规</span>
            </>
          }
        >
          {reply && !isRunning && (
            <Button variant="quiet" icon={<Eraser />} onClick={prompt.reset}>
              清空结果
            </Button>
          )}
          <Button
            variant="primary"
            icon={<Stethoscope />}
            busy={isRunning}
            busyText="诊断中…"
            onClick={run}
          >
            开始诊断
          </Button>
        </TextFoot>
        {error && <StudioErrorInView message={error} onRetry={run} />}
        {isRunning && <ReplyStream label="模型正在逐维检查，边生成边展示…" text={prompt.text} />}
      </TitledCard>
      {!isRunning && report && (
        <div ref={reportBox} className={styles.panel}>
          <DiagnosisReportView
            report={report}
            cutOff={reply?.cutOff ?? false}
            asking={isAsking}
            applying={isApplying}
            onApply={applyCorrected}
            onCancel={() => setAsking(false)}
          />
        </div>
      )}
      {!isRunning && !report && !error && (
        <EmptyCard
          icon={<Stethoscope aria-hidden />}
          title="还没有诊断结果"
          desc="粘贴剧本后点「开始诊断」，会按 zevado-deruza 的六维清单输出评分、问题清单与可一键套用的修正稿。"
        />
      )}
    </div>
  );
}
