import { Sparkles } from "lucide-react";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { FieldWayBack } from "../../studio/FieldWayBack.tsx";
import { PromptButton } from "../../studio/PromptButton.tsx";
import { StudioPane } from "../../studio/StudioPanes.tsx";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Chip } from "../../widgets/Chip.tsx";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form, FormRow } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { TextArea, TextField } from "../../widgets/TextField.tsx";
import styles from "./ConditionsPane.module.css";
import { IDEA_EXAMPLES } from "./ideaExamples.ts";
import { changeIdea, fillIdea, typedIdea, useIdeaForm, wayBackInIdea } from "./ideaForm.ts";

interface ConditionsPaneProps {
  prompt: SessionPromptHandle;
  onGenerate: () => void;
}

export function ConditionsPane({ prompt, onGenerate }: ConditionsPaneProps) {
  const form = useIdeaForm();
  const { topic, genre, protagonist, conflict, vibe } = form.input;
  return (
    <StudioPane
      title="创作条件"
      aside="约 30 秒填完"
      foot={
        <PromptButton
          className={styles.generate}
          icon={<Sparkles />}
          prompt={prompt}
          busyText="正在构思…"
          onClick={onGenerate}
        >
          {prompt.text || prompt.reply ? "重新生成灵感方案" : "生成灵感方案"}
        </PromptButton>
      }
    >
      <Form>
        <Field label="主题 / 一句话想法">
          <TextField
            value={topic}
            placeholder="例如：被家族除名的私生子，在父亲葬礼当天回到老宅"
            onChange={(topic) => changeIdea({ topic })}
          />
        </Field>
        <FormRow className={styles.pair}>
          <Field label="题材">
            <TextField
              value={genre}
              placeholder="都市异能 / 古言宅斗 / 悬疑"
              onChange={(genre) => changeIdea({ genre })}
            />
          </Field>
          <Field label="主角">
            <TextField
              value={protagonist}
              placeholder="身份、性格、最在意的东西"
              onChange={(protagonist) => changeIdea({ protagonist })}
            />
          </Field>
        </FormRow>
        <Field label="核心冲突">
          <TextArea
            savedBy={typedIdea}
            value={conflict}
            placeholder="主角想要什么、谁在拦、代价是什么"
            onChange={(conflict) => changeIdea({ conflict })}
          />
        </Field>
        <Field label="想要的感觉">
          <TextField
            value={vibe}
            placeholder="例如：冷、稳、层层打脸，克制但狠"
            onChange={(vibe) => changeIdea({ vibe })}
          />
        </Field>
      </Form>
      <ChoiceRow label="快捷示例">
        {IDEA_EXAMPLES.map(({ label, input }) => (
          <Chip key={label} size="sm" title="填入这组示例条件" onClick={() => fillIdea(input)}>
            {label}
          </Chip>
        ))}
      </ChoiceRow>
      <FieldWayBack from="换下的条件" {...wayBackInIdea(form)} />
      <div>
        <Note>点击可直接填入示例，再按自己的故事改。</Note>
        <Note>生成使用「{PAGE_LABEL.settings}」中的默认文本模型；未配置时会提示去设置页接入。</Note>
      </div>
    </StudioPane>
  );
}
