import { Flame, PenLine, Scissors, Sparkles } from "lucide-react";
import { useEffect, useState } from "react";
import { lengthFor } from "../../../../../shared/platformLength.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { GrowingReply } from "../../../studio/GrowingReply.tsx";
import { PromptButton } from "../../../studio/PromptButton.tsx";
import { ReplyAwaited } from "../../../studio/ReplyAwaited.tsx";
import { StudioErrorInView } from "../../../studio/StudioError.tsx";
import { useSessionPrompt } from "../../../studio/useSessionPrompt.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { BadgeRow } from "../../../widgets/BadgeRow.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { Markdown } from "../../../widgets/Markdown.tsx";
import { Modal } from "../../../widgets/Modal.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { SegmentedControl } from "../../../widgets/SegmentedControl.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { useIntoView } from "../../../widgets/useIntoView.ts";
import { PlatformChoice } from "../drafts/PlatformChoice.tsx";
import { PLATFORM_IDS } from "../drafts/platforms.ts";
import { hashTag, type RadarTopic } from "../radar/topics.ts";
import { ARTICLE_TONES, platformStyle } from "./articlePrompt.ts";
import styles from "./ComposerDialog.module.css";
import {
  ARTICLE_RUN,
  closeCompose,
  generateArticle,
  openArticle,
  useComposer,
} from "./useComposer.ts";

const TAGS_AT_MOST = 4;

/** Has the model write an article about a topic; the editor then takes it over. */
export function ComposerDialog({ topic }: { topic: RadarTopic }) {
  const { platform, angle, tone } = useComposer();
  const prompt = useSessionPrompt(ARTICLE_RUN);
  const { isRunning, text, error, reply } = prompt;
  const [isAsking, setIsAsking] = useState(false);
  const generate = () => void generateArticle();
  const isWhole = !isRunning && reply?.cutOff === false;

  // It became whole while the program was ending.
  useEffect(() => {
    if (isWhole) openArticle();
  }, [isWhole]);

  function close() {
    if (isRunning) return;
    if (reply) setIsAsking(true);
    else closeCompose();
  }

  return (
    <>
      <Modal
        open
        title="AI 创作文章"
        maskClosable={!isRunning}
        onClose={close}
        footer={
          <>
            <Button disabled={isRunning} onClick={close}>
              取消
            </Button>
            <PromptButton icon={<Sparkles />} prompt={prompt} busyText="生成中…" onClick={generate}>
              {text || reply ? "重新生成" : "生成初稿"}
            </PromptButton>
          </>
        }
      >
        <Form>
          <TopicBlock topic={topic} />
          <div className={styles.choice}>
            <PlatformChoice
              label="主平台（决定口吻与结构）"
              platforms={PLATFORM_IDS}
              chosen={[platform]}
              disabled={isRunning}
              onPress={(platform) => useComposer.setState({ platform })}
            />
            <Note>{platformStyle[platform]}</Note>
          </div>
          <Field label="创作角度（可选）">
            <TextField
              value={angle}
              placeholder="例如：普通人怎么抓住这波机会"
              disabled={isRunning}
              onChange={(angle) => useComposer.setState({ angle })}
            />
          </Field>
          <Field label="表达风格">
            <SegmentedControl
              segments={ARTICLE_TONES.map((value) => ({
                value,
                label: value,
                disabled: isRunning,
              }))}
              value={tone}
              onChange={(tone) => useComposer.setState({ tone })}
            />
          </Field>
          <Note>
            提示词要求 {lengthFor([platform]).join("~")} 字，含钩子开头、3~5 个分点与结尾
            CTA；生成会消耗 token，事实需自行核实。
          </Note>
          {error && <StudioErrorInView message={error} onRetry={generate} />}
          {isRunning && <ReplyBox text={text} />}
          {!isRunning && reply?.cutOff && <Beginning text={reply.text} />}
        </Form>
      </Modal>
      <ConfirmDialog
        open={isAsking}
        onClose={() => setIsAsking(false)}
        title="放弃这篇没写完的稿子？"
        desc={`已写出的部分不会放进编辑器，但仍留在「${PAGE_LABEL.chat}」里。`}
        dangerText="放弃"
        onConfirm={closeCompose}
      />
    </>
  );
}

function ReplyBox({ text }: { text: string }) {
  const box = useIntoView<HTMLDivElement>();
  return (
    <div ref={box} className={styles.reply}>
      {text ? (
        <GrowingReply text={text} />
      ) : (
        <ReplyAwaited label="正在拆解热点、按平台风格起草…" groups={[[34], [96, 88, 72]]} />
      )}
    </div>
  );
}

/** What came of an article that broke off or was stopped. */
function Beginning({ text }: { text: string }) {
  return (
    <>
      <Notice
        tone="warning"
        icon={<Scissors aria-hidden />}
        action={
          <Button size="sm" icon={<PenLine />} onClick={openArticle}>
            放进编辑器
          </Button>
        }
      >
        稿子没有写完，已写出的部分还在。
      </Notice>
      <div className={styles.reply}>
        <Markdown text={text} keepLines />
      </div>
    </>
  );
}

function TopicBlock({ topic }: { topic: RadarTopic }) {
  const { title, source, hot, tags = [], insight } = topic;
  return (
    <div className={styles.topic}>
      <BadgeRow>
        <Badge soft>{source}</Badge>
        {hot && (
          <Badge soft tone="accent" icon={<Flame aria-hidden />}>
            {hot}
          </Badge>
        )}
        {tags.slice(0, TAGS_AT_MOST).map((tag, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a feed may repeat a tag
          <Badge key={place}>{hashTag(tag)}</Badge>
        ))}
      </BadgeRow>
      <h3>{title}</h3>
      {insight && <p>{insight}</p>}
    </div>
  );
}
