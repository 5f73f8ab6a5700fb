import { TriangleAlert, WandSparkles } from "lucide-react";
import type { Ref } from "react";
import { ModelSelect } from "../../pickers/ModelSelect.tsx";
import { useOfferedModel } from "../../pickers/useOfferedModel.ts";
import { FieldWayBack } from "../../studio/FieldWayBack.tsx";
import { PromptButton } from "../../studio/PromptButton.tsx";
import { StudioPane } from "../../studio/StudioPanes.tsx";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { countWords, lengthText } from "../../text/format.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Chip } from "../../widgets/Chip.tsx";
import { ChoiceRow } from "../../widgets/ChoiceRow.tsx";
import { Note } from "../../widgets/Note.tsx";
import { TextArea } from "../../widgets/TextField.tsx";
import styles from "./PolishText.module.css";
import { POLISH_OPTIONS } from "./polishPrompt.ts";
import {
  changeSource,
  toggleEmphasis,
  typedPolish,
  usePolishWork,
  wayBackToDesk,
} from "./polishWork.ts";

const MOST_AT_ONCE = 4000;
const LENGTH_HINT = `建议一次处理 500~${MOST_AT_ONCE} 字，太长会影响节奏判断。`;

interface SourcePaneProps {
  field: Ref<HTMLTextAreaElement>;
  prompt: SessionPromptHandle;
  onPolish: () => void;
  onClear: () => void;
}

export function SourcePane({ field, prompt, onPolish, onClear }: SourcePaneProps) {
  const work = usePolishWork();
  const { source, emphases, model } = work;
  const offered = useOfferedModel(model);
  return (
    <StudioPane
      title="原文"
      aside={<Badge>{lengthText(source)}</Badge>}
      actions={
        <Button size="sm" variant="quiet" disabled={!source} onClick={onClear}>
          清空
        </Button>
      }
      foot={
        <>
          <ModelSelect
            size="sm"
            value={offered}
            onChange={(model) => usePolishWork.setState({ model })}
          />
          <span className={styles.note}>
            {!prompt.isRunning && "价格参考 · 实际调用走设置中的默认模型"}
          </span>
          <PromptButton
            icon={<WandSparkles />}
            prompt={prompt}
            busyText="润色中…"
            onClick={onPolish}
          >
            开始润色
          </PromptButton>
        </>
      }
    >
      <FieldWayBack {...wayBackToDesk(work)} />
      <TextArea
        savedBy={typedPolish}
        ref={field}
        className={styles.text}
        aria-label="原文"
        spellCheck={false}
        placeholder={`把要润色的章节或片段粘贴到这里…\n\n${LENGTH_HINT}`}
        value={source}
        onChange={changeSource}
      />
      <div className={styles.emphases}>
        <ChoiceRow label="润色侧重（可多选）">
          {POLISH_OPTIONS.map(({ id, label, guide }) => (
            <Chip
              key={id}
              size="sm"
              title={guide}
              pressed={emphases.includes(id)}
              onClick={() => toggleEmphasis(id)}
            >
              {label}
            </Chip>
          ))}
        </ChoiceRow>
        <Note>不选则做通用保守润色：只修病句、错别字与重复用词。</Note>
        {countWords(source) > MOST_AT_ONCE && (
          <Note tone="warning" icon={<TriangleAlert aria-hidden />}>
            {LENGTH_HINT}
          </Note>
        )}
      </div>
    </StudioPane>
  );
}
