import { Sparkles } from "lucide-react";
import { useToast } from "../../../stores/ui/ui.ts";
import { CutOffNote } from "../../../studio/CutOffNote.tsx";
import { PromptButton } from "../../../studio/PromptButton.tsx";
import { StudioErrorInView } from "../../../studio/StudioError.tsx";
import { useReplyInView } from "../../../studio/useReplyInView.ts";
import { useSessionPrompt } from "../../../studio/useSessionPrompt.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormRow } from "../../../widgets/Form.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { ReplyStream } from "../frame/ReplyStream.tsx";
import { TextFoot } from "../frame/TextFoot.tsx";
import { typedScripts, useScriptText } from "../scriptTexts.ts";
import { panelKey } from "../writerPanel.ts";
import styles from "./FreeOutline.module.css";
import { settleNumbers, useFreeOutlineForm } from "./freeOutlineForm.ts";
import { OutlineResultView } from "./OutlineResultView.tsx";
import { composeFreeOutlinePrompt } from "./outlinePrompt.ts";

const KEY = panelKey("outline", { project: null, chapter: null });

/** Plans the episodes of a story that has no work yet, and writes nowhere. */
export function FreeOutline() {
  const premise = useScriptText(KEY);
  const { genre, episodes, minutes, audience } = useFreeOutlineForm();
  const change = useFreeOutlineForm.setState;
  const prompt = useSessionPrompt(KEY);
  const toast = useToast();
  const { isRunning, error, reply } = prompt;
  const replyBox = useReplyInView(reply);
  // What had come before a failure is better than nothing.
  const text = reply?.text ?? prompt.text;

  function generate() {
    if (!premise.text.trim()) {
      toast("先写一句故事设定，再生成大纲", "error");
      return;
    }
    void prompt.run(
      "自由剧本 · 分集大纲",
      composeFreeOutlinePrompt({
        premise: premise.text,
        genre,
        episodes: Number(episodes),
        minutesPerEpisode: Number(minutes),
        audience,
      }),
    );
  }

  return (
    <div className={styles.panel}>
      <TitledCard title="自由剧本 · 分集大纲" aside={<Badge>纯 AI 生成</Badge>}>
        <Form>
          <Field label="故事设定 / 一句话故事 *">
            <TextArea
              savedBy={typedScripts}
              rows={4}
              value={premise.text}
              placeholder="例：被家族除名的私生子在父亲葬礼当天回到老宅，三年布局一夕收网。"
              onChange={premise.field.onType}
            />
          </Field>
          <FormRow>
            <Field label="题材">
              <TextField
                value={genre}
                placeholder="都市逆袭 / 古言宅斗 / 悬疑"
                onChange={(genre) => change({ genre })}
              />
            </Field>
            <Field label="集数">
              <TextField
                type="number"
                min={1}
                max={100}
                value={episodes}
                onChange={(episodes) => change({ episodes })}
                onBlur={settleNumbers}
              />
            </Field>
            <Field label="单集时长（分钟）">
              <TextField
                type="number"
                min={0.5}
                max={30}
                step={0.5}
                value={minutes}
                onChange={(minutes) => change({ minutes })}
                onBlur={settleNumbers}
              />
            </Field>
            <Field label="平台 / 受众">
              <TextField
                value={audience}
                placeholder="抖音 / 红果 / 出海 ReelShort"
                onChange={(audience) => change({ audience })}
              />
            </Field>
          </FormRow>
        </Form>
        <TextFoot about="前 3 集建立人物与冲突，每集留钩子；信息不足处会标注【待确认】。">
          <PromptButton icon={<Sparkles />} prompt={prompt} busyText="生成中…" onClick={generate}>
            生成分集大纲
          </PromptButton>
        </TextFoot>
        {error && <StudioErrorInView message={error} onRetry={generate} />}
        {isRunning && <ReplyStream label="正在展开分集…" text={prompt.text} />}
      </TitledCard>
      {text && !isRunning && (
        <div ref={replyBox} className={styles.reply}>
          <OutlineResultView
            title="自由剧本"
            markdown={text}
            withoutEpisodes="未识别到分集标题，按原文展示"
          >
            {reply?.cutOff && <CutOffNote />}
          </OutlineResultView>
        </div>
      )}
    </div>
  );
}
