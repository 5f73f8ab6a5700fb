import { Copy, Save, Send, TriangleAlert } from "lucide-react";
import { useState } from "react";
import { lengthFor } from "../../../../../shared/platformLength.ts";
import type { PublishDraft } from "../../../../../shared/types/publish.ts";
import { isUnfinished, withoutBreak } from "../../../../../shared/work/brokenOff.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { CutOffNote } from "../../../studio/CutOffNote.tsx";
import { countWords } from "../../../text/format.ts";
import { Button } from "../../../widgets/Button.tsx";
import { ConfirmDialog } from "../../../widgets/ConfirmDialog.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { Modal } from "../../../widgets/Modal.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import styles from "./DraftEditor.module.css";
import { DraftPictures } from "./DraftPictures.tsx";
import { DEAI_PROMPT, DEAI_TIPS } from "./deAi.ts";
import { PlatformChoice } from "./PlatformChoice.tsx";
import { PLATFORM_IDS } from "./platforms.ts";
import {
  closeEditor,
  type DraftForm,
  hasUnsavedDraft,
  patchForm,
  saveForm,
  toggleFormPlatform,
  typedDraft,
  useDraftEditor,
} from "./useDraftEditor.ts";

interface DraftEditorProps {
  /** Gets the draft once it is saved. */
  onPublish: (draft: PublishDraft) => void;
}

/** Reads the form itself: the page with its hundreds of drafts isn't drawn again for each key. */
export function DraftEditor({ onPublish }: DraftEditorProps) {
  const form = useDraftEditor((editor) => editor.form);
  return form && <OpenEditor form={form} onPublish={onPublish} />;
}

function OpenEditor({ form, onPublish }: DraftEditorProps & { form: DraftForm }) {
  const { isSaving, reading } = useDraftEditor();
  const [isAsking, setIsAsking] = useState(false);
  const toast = useToast();
  const isBusy = isSaving || reading !== null;

  function close() {
    if (isSaving) return;
    if (hasUnsavedDraft(useDraftEditor.getState())) setIsAsking(true);
    else closeEditor();
  }

  async function saveEditor() {
    if (!(await saveForm())) return;
    closeEditor();
    toast("草稿已保存到发布队列", "success");
  }

  async function publishFromEditor() {
    if (!form.content.trim()) return toast("正文为空，先写完再发布", "error");
    if (form.platforms.length === 0) return toast("至少选择一个发布平台", "error");
    // Whether it is published again is asked next.
    const saved = await saveForm(form.status === "published" ? "published" : "ready");
    if (!saved) return;
    closeEditor();
    onPublish(saved);
  }

  return (
    <>
      <Modal
        open
        tall
        width="wide"
        title={form.id ? "编辑草稿" : "新建草稿"}
        onClose={close}
        footer={
          <>
            <p>{form.id ? "草稿已入队" : "尚未保存"}</p>
            <Button disabled={isSaving} onClick={close}>
              取消
            </Button>
            <Button
              icon={<Save />}
              busy={isSaving}
              busyText="保存中…"
              disabled={isBusy}
              onClick={saveEditor}
            >
              保存草稿
            </Button>
            <Button
              variant="primary"
              icon={<Send />}
              busy={isSaving}
              disabled={isBusy}
              onClick={publishFromEditor}
            >
              发布…
            </Button>
          </>
        }
      >
        {/* What is typed during a save would be neither in it nor in the editor afterwards. */}
        <div inert={isSaving}>
          <Form>
            {isUnfinished(form) && (
              <CutOffNote
                action={
                  <Button size="sm" onClick={() => patchForm(withoutBreak(form))}>
                    就写到这里
                  </Button>
                }
              />
            )}
            <Field label="标题">
              <TextField
                className={styles.title}
                value={form.title}
                placeholder="给这篇稿子起个标题"
                onChange={(title) => patchForm({ title })}
              />
            </Field>
            <div className={styles.platforms}>
              <PlatformChoice
                label="发布平台（可多选）"
                platforms={PLATFORM_IDS}
                chosen={form.platforms}
                onPress={toggleFormPlatform}
              />
              {form.platforms.length === 0 && (
                <Note tone="warning" icon={<TriangleAlert aria-hidden />}>
                  至少选择一个平台才能发布。
                </Note>
              )}
            </div>
            <ContentField form={form} />
            <div className={styles.pair}>
              <Field label="话题标签（note）" hint="小红书会把这些标签拼成 #话题；最多取前 8 个。">
                <TextField
                  value={form.note}
                  placeholder="用空格分隔，如：短剧 AI 创作"
                  onChange={(note) => patchForm({ note })}
                />
              </Field>
              <DraftPictures images={form.images} />
            </div>
            <DeAiTips />
            <Note>
              「发布…」会先保存草稿，再复制所选平台的适配文案并打开发布页；
              <b>需在平台页面确认发布</b>，桌面端不会代替你点击发布。
            </Note>
          </Form>
        </div>
      </Modal>
      <ConfirmDialog
        open={isAsking}
        onClose={() => setIsAsking(false)}
        title={form.id ? "放弃未保存的修改？" : "放弃这篇草稿？"}
        desc={
          form.id
            ? "刚才的修改还没有保存，放弃后无法找回。"
            : "这篇稿子还没有保存到发布队列，放弃后无法找回。"
        }
        dangerText="放弃"
        onConfirm={closeEditor}
      />
    </>
  );
}

function ContentField({ form: { content, platforms } }: { form: DraftForm }) {
  const words = countWords(content);
  const [shortest, longest] = lengthFor(platforms);
  const isGood = words >= shortest && words <= longest;
  const tone = words === 0 ? "neutral" : isGood ? "success" : "warning";
  return (
    <div>
      <Field
        label="正文"
        aside={
          <>
            <b className={styles.words} data-tone={tone}>
              {words.toLocaleString()} 字
            </b>
            {` · 建议 ${shortest}~${longest} 字`}
          </>
        }
      >
        <TextArea
          savedBy={typedDraft}
          className={styles.content}
          rows={14}
          placeholder="正文…"
          spellCheck={false}
          value={content}
          onChange={(content) => patchForm({ content })}
        />
      </Field>
      {tone === "warning" && (
        <Note className={styles.lengthHint} tone="warning" icon={<TriangleAlert aria-hidden />}>
          {words > longest
            ? `超过 ${longest} 字，发布前建议压缩到目标区间。`
            : `不足 ${shortest} 字，可补一个案例或把分点展开。`}
        </Note>
      )}
    </div>
  );
}

function DeAiTips() {
  return (
    <TitledCard
      title="去 AI 味提示"
      desc="改完再发，读起来更像人写的"
      action={
        <Button
          size="sm"
          icon={<Copy />}
          onClick={() =>
            void copyAndTell(DEAI_PROMPT, "去 AI 味提示词已复制，可粘到对话里让模型改写")
          }
        >
          复制提示词
        </Button>
      }
    >
      <ul className={styles.tips}>
        {DEAI_TIPS.map((tip) => (
          <li key={tip}>{tip}</li>
        ))}
      </ul>
    </TitledCard>
  );
}
