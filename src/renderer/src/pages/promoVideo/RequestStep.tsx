import { ExternalLink } from "lucide-react";
import { PointEditor } from "../../product/PointEditor.tsx";
import { REFERENCE_WORKFLOW } from "../../product/references.ts";
import { FormPanel } from "../../product/wizard/FormPanel.tsx";
import { OutcomeList } from "../../product/wizard/OutcomeList.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { openOutside } from "../../studio/openOutside.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Button } from "../../widgets/Button.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { Field } from "../../widgets/Field.tsx";
import { FormRow } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { SegmentedControl } from "../../widgets/SegmentedControl.tsx";
import { SideColumn } from "../../widgets/SideColumn.tsx";
import { TextArea, TextField } from "../../widgets/TextField.tsx";
import { Tile } from "../../widgets/Tile.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { promoWizard } from "./promoWizard.ts";
import styles from "./RequestStep.module.css";
import {
  PROMO_DURATIONS,
  PROMO_RATIO_META,
  PROMO_RATIOS,
  PROMO_STYLES,
  type PromoStyle,
} from "./request.ts";

const MAX_STYLES = 3;

const OUTCOMES = [
  ["4 个方向", "每个含一句话创意、开场钩子、分镜段落、配乐建议、样帧提示词。"],
  ["1 份分镜脚本", "选定方向后拆成镜头：时间 / 画面 / 文案 / 转场 / 音效。"],
  ["逐镜提示词包", "画面真实、3 秒钩子、每 2 秒新信息、字幕可读、声音校验。"],
  ["项目包", "JSON / Markdown 导出，交给 Remotion、剪映或剪辑师。"],
] as const;

interface RequestStepProps {
  prompt: SessionPromptHandle;
  onGenerate: () => void;
}

export function RequestStep({ prompt, onGenerate }: RequestStepProps) {
  return (
    <SideColumn
      side={
        <>
          <TitledCard title="会产出什么">
            <OutcomeList outcomes={OUTCOMES} />
          </TitledCard>
          <TitledCard
            title="参考工作流"
            desc="本页的分段思路参考开源项目 ai-promo-video-maker（调研 → 提问 → 风格样帧 → 配乐 / 配音 → 剪辑 → 校验）。桌面端只实现「策划 + 提示词 + 导出」，渲染在外部完成。"
          >
            <div>
              <Button
                size="sm"
                icon={<ExternalLink />}
                onClick={() => openOutside(REFERENCE_WORKFLOW)}
              >
                打开参考项目
              </Button>
            </div>
          </TitledCard>
        </>
      }
    >
      <RequestForm prompt={prompt} onGenerate={onGenerate} />
    </SideColumn>
  );
}

function RequestForm({ prompt, onGenerate }: RequestStepProps) {
  const { form, pointDraft, isFollowing } = promoWizard.use();
  const { patch } = promoWizard;
  const isFilled = Boolean(form.productName || form.intro);

  function toggleStyle(style: PromoStyle) {
    const { styles } = form;
    if (styles.includes(style)) patch({ styles: styles.filter((other) => other !== style) });
    else if (styles.length < MAX_STYLES) patch({ styles: [...styles, style] });
  }

  return (
    <FormPanel
      title="需求"
      desc={`${isFollowing ? "产品档案已自动带入；" : ""}改动只用于本次生成，需要长期保存请回${PAGE_LABEL.product}保存档案。`}
      isFilled={isFilled}
      state={isFilled ? (isFollowing ? "档案已带入" : "已填写") : "待填写"}
      hint={`使用「${PAGE_LABEL.settings}」中的默认文本模型；未配置时会提示去设置。`}
      action="AI 生成方案"
      prompt={prompt}
      runningText="正在构思 4 个方向…"
      onWrite={onGenerate}
    >
      <FormRow>
        <Field label="产品名">
          <TextField
            value={form.productName}
            placeholder="要宣传的产品"
            onChange={(productName) => patch({ productName })}
          />
        </Field>
        <Field label="目标受众">
          <TextField
            value={form.audience}
            placeholder="这支片子放给谁看"
            onChange={(audience) => patch({ audience })}
          />
        </Field>
      </FormRow>
      <Field label="一句话介绍">
        <TextArea
          savedBy={promoWizard}
          rows={2}
          value={form.intro}
          placeholder="为谁解决什么问题、凭什么不一样"
          onChange={(intro) => patch({ intro })}
        />
      </Field>
      <Field
        label="卖点（建议 3 条，最多 12 条）"
        hint={form.sellingPoints.length === 0 && "没有卖点也能生成，但方案会比较空。"}
      >
        <PointEditor
          points={form.sellingPoints}
          onChange={(sellingPoints) => patch({ sellingPoints })}
          draft={pointDraft}
          onDraft={(pointDraft) => promoWizard.use.setState({ pointDraft })}
          placeholder="输入卖点后回车加入"
        />
      </Field>
      <ChoiceRow label="画幅">
        {PROMO_RATIOS.map((ratio) => (
          <Tile
            key={ratio}
            className={styles.ratio}
            label={ratio}
            desc={PROMO_RATIO_META[ratio].desc}
            pressed={form.ratio === ratio}
            onClick={() => patch({ ratio })}
          />
        ))}
      </ChoiceRow>
      <Field label="时长">
        <SegmentedControl
          className={styles.duration}
          segments={PROMO_DURATIONS.map((value) => ({ value, label: `${value} 秒` }))}
          value={form.durationSec}
          onChange={(durationSec) => patch({ durationSec })}
        />
      </Field>
      <ChoiceRow label="风格方向（可多选，最多 3 个）">
        {PROMO_STYLES.map((style) => (
          <Chip
            key={style}
            pressed={form.styles.includes(style)}
            onClick={() => toggleStyle(style)}
          >
            {style}
          </Chip>
        ))}
        <Note>不选则由模型自行拉开 4 个方向的差异。</Note>
      </ChoiceRow>
    </FormPanel>
  );
}
