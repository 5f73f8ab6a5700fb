import { ExternalLink, Film, ShieldAlert } from "lucide-react";
import { PointEditor } from "../../product/PointEditor.tsx";
import { CLIPFORGE_URL } from "../../product/references.ts";
import { FormPanel } from "../../product/wizard/FormPanel.tsx";
import { OutcomeList } from "../../product/wizard/OutcomeList.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { openOutside } from "../../studio/openOutside.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Button } from "../../widgets/Button.tsx";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { Field } from "../../widgets/Field.tsx";
import { FormRow } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { SideColumn } from "../../widgets/SideColumn.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { Tile } from "../../widgets/Tile.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { BannedChecklist } from "./BannedChecklist.tsx";
import { ProductImages } from "./ProductImages.tsx";
import styles from "./ProductStep.module.css";
import { SELLING_PLATFORMS, SELLING_STYLES, sellingPlatformMeta } from "./request.ts";
import { sellingWizard } from "./sellingWizard.ts";

const OUTCOMES = [
  ["30 秒脚本", "3 秒钩子 / 3 条卖点 / 逐句口播 / 字幕 / CTA。"],
  ["分镜表", "镜号、时长、画面、口播、字幕、商品锁定说明。"],
  ["提示词包", "逐镜可直接投喂豆包，含商品一致性与声音校验。"],
  ["导出 + 合规报告", "JSON / Markdown 交给剪映、ClipForge 或剪辑师。"],
] as const;

interface ProductStepProps {
  prompt: SessionPromptHandle;
  onGenerate: () => void;
}

export function ProductStep({ prompt, onGenerate }: ProductStepProps) {
  return (
    <SideColumn
      side={
        <>
          <TitledCard
            icon={<ShieldAlert />}
            title="合规前置"
            desc="生成后会扫描广告违禁词并高亮。先自查这几类，能少改几轮："
          >
            <BannedChecklist />
          </TitledCard>
          <TitledCard icon={<Film />} title="会产出什么">
            <OutcomeList outcomes={OUTCOMES} />
            <div>
              <Button size="sm" icon={<ExternalLink />} onClick={() => openOutside(CLIPFORGE_URL)}>
                参考 ClipForge
              </Button>
            </div>
          </TitledCard>
        </>
      }
    >
      <ProductForm prompt={prompt} onGenerate={onGenerate} />
    </SideColumn>
  );
}

function ProductForm({ prompt, onGenerate }: ProductStepProps) {
  const { form, pointDraft } = sellingWizard.use();
  const { patch } = sellingWizard;
  const isFilled = Boolean(form.productName) && form.sellingPoints.length > 0;
  return (
    <FormPanel
      title="商品"
      desc="信息越具体，脚本越不像广告。卖点写「场景 + 对比」最有效。"
      isFilled={isFilled}
      state={isFilled ? "可生成" : "待补充"}
      hint={`生成用「${PAGE_LABEL.settings}」里的默认文本模型；画面生成走豆包免费通道。`}
      action="AI 生成种草脚本"
      prompt={prompt}
      runningText="正在写脚本…"
      onWrite={onGenerate}
    >
      <FormRow>
        <Field label="商品名">
          <TextField
            value={form.productName}
            placeholder="要卖的商品"
            onChange={(productName) => patch({ productName })}
          />
        </Field>
        <Field label="价格">
          <TextField
            value={form.price}
            placeholder="例如：¥99 / 第二件半价"
            onChange={(price) => patch({ price })}
          />
        </Field>
      </FormRow>
      <Field
        label="卖点（至少 1 条，最多 12 条）"
        hint={form.sellingPoints.length === 0 && "从产品档案带入，或在这里单独写。"}
      >
        <PointEditor
          points={form.sellingPoints}
          onChange={(sellingPoints) => patch({ sellingPoints })}
          draft={pointDraft}
          onDraft={(pointDraft) => sellingWizard.use.setState({ pointDraft })}
          placeholder="例如：一杯水洗掉油污，厨房纸一擦就干净"
        />
      </Field>
      <Field label="目标人群">
        <TextField
          value={form.audience}
          placeholder="例如：租房党 / 宝妈 / 学生"
          onChange={(audience) => patch({ audience })}
        />
      </Field>
      <ProductImages />
      <ChoiceRow label="发布平台">
        {SELLING_PLATFORMS.map(({ id, label, ratio }) => (
          <Tile
            key={id}
            className={styles.platform}
            label={label}
            desc={ratio}
            pressed={form.platform === id}
            onClick={() => patch({ platform: id })}
          />
        ))}
        <Note className={styles.tips}>{sellingPlatformMeta(form.platform).tips}</Note>
      </ChoiceRow>
      <ChoiceRow label="脚本风格">
        {SELLING_STYLES.map(({ id, label, desc }) => (
          <Tile
            key={id}
            className={styles.style}
            label={label}
            desc={desc}
            pressed={form.style === id}
            onClick={() => patch({ style: id })}
          />
        ))}
      </ChoiceRow>
    </FormPanel>
  );
}
