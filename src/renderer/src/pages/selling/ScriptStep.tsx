import { RawReply } from "../../product/wizard/BoardPanel.tsx";
import { NextStep } from "../../product/wizard/NextStep.tsx";
import { ReplyPanel } from "../../product/wizard/ReplyPanel.tsx";
import { StudioError } from "../../studio/StudioError.tsx";
import { WholeReply } from "../../studio/WholeReply.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { Note } from "../../widgets/Note.tsx";
import { SELLING_STYLES, sellingPlatformMeta, sellingStyleMeta } from "./request.ts";
import { ScriptCard } from "./ScriptCard.tsx";
import styles from "./ScriptStep.module.css";
import { sellingWizard } from "./sellingWizard.ts";
import type { SellingWriting } from "./useSellingWork.ts";

export function ScriptStep({ work }: { work: SellingWriting }) {
  const { form } = sellingWizard.use();
  const { scriptPrompt, boardPrompt, script } = work;
  const isLocked = scriptPrompt.isRunning || boardPrompt.isRunning;

  function describe(): string {
    if (scriptPrompt.isRunning) return "正在写钩子与口播…";
    if (!script) return "等待脚本结果";
    const platform = sellingPlatformMeta(form.platform).label;
    return `${platform} · ${sellingStyleMeta(form.style).label} · 30 秒结构`;
  }

  return (
    <ReplyPanel
      title="脚本"
      desc={describe()}
      prompt={scriptPrompt}
      isLocked={isLocked}
      back="改商品"
      onBack={() => sellingWizard.showStep(1)}
      onWrite={work.generateScript}
      awaited="正在提炼卖点、设计 3 秒钩子…"
      head={
        <div className={styles.style}>
          <ChoiceRow label="脚本风格">
            {SELLING_STYLES.map(({ id, label, desc }) => (
              <Chip
                key={id}
                title={desc}
                pressed={form.style === id}
                disabled={isLocked}
                onClick={() => sellingWizard.patch({ style: id })}
              >
                {label}
              </Chip>
            ))}
            <Note>切换后点「重新生成」生效</Note>
          </ChoiceRow>
        </div>
      }
    >
      {script ? (
        <>
          <ScriptCard script={script} />
          <WholeReply text={script.raw} />
        </>
      ) : (
        <RawReply
          note="脚本没有解析成标准段落（钩子 / 卖点 / 口播 / 字幕 / CTA），已按 Markdown 原文展示；可以直接复制，或回上一步重新生成。"
          text={scriptPrompt.reply?.text ?? ""}
        />
      )}
      {boardPrompt.error && (
        <StudioError message={boardPrompt.error} onRetry={work.generateStoryboard} />
      )}
      <NextStep
        {...(script
          ? {
              title: "下一步：生成分镜表",
              desc: "拆成 7-9 个镜头，逐镜写清画面、口播、字幕和商品锁定。",
              action: "生成分镜表",
            }
          : { desc: "解析失败兜底：按原文继续拆镜表。", action: "按原文生成分镜表" })}
        prompt={boardPrompt}
        onWrite={work.generateStoryboard}
      />
    </ReplyPanel>
  );
}
