import { Check } from "lucide-react";
import { useState } from "react";
import { messageOf } from "../../../../../shared/messageOf.ts";
import type { StylePreset } from "../../../../../shared/types/catalog.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { GENRES, KIND_META, STYLE_KINDS } from "../../../stores/styles/styleKinds.ts";
import { typedForm } from "../../../stores/typed/typedForm.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormRow } from "../../../widgets/Form.tsx";
import { Modal } from "../../../widgets/Modal.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { Tile } from "../../../widgets/Tile.tsx";
import { unfilled } from "../../../widgets/unfilled.ts";
import styles from "./StyleDraftModal.module.css";

/** Styles are for pictures: how a text is to sound is told elsewhere. */
export const STYLE_OF_TEXTS = `正文的文风请写进${PAGE_LABEL.workbench}的「作品设定」，「本章正文」会照它写。`;

export type StyleDraft = Pick<StylePreset, "name" | "kind" | "genre" | "description" | "prompt">;

const typedStyle = typedForm<StyleDraft>("newStyle", {
  name: "",
  kind: "prompt-style",
  genre: "general",
  description: "",
  prompt: "",
});

export function StyleDraftModal({
  onClose,
  onSave,
}: {
  onClose: () => void;
  /** Fails with the sentence to show. */
  onSave: (draft: StyleDraft) => Promise<void>;
}) {
  const toast = useToast();
  const { name, kind, genre, description, prompt } = typedStyle.use();
  const { change } = typedStyle;
  const [saving, setSaving] = useState(false);
  const draft = {
    ...{ name: name.trim(), kind, genre },
    ...{ description: description.trim(), prompt: prompt.trim() },
  };

  async function submit() {
    setSaving(true);
    try {
      await onSave(draft);
      typedStyle.clear();
    } catch (error) {
      toast(messageOf(error, "保存失败"), "error");
    }
    setSaving(false);
  }

  return (
    <Modal
      open
      width="wide"
      onClose={onClose}
      title="新增本地风格"
      subtitle="仅保存在本机 · 可随时删除"
      footer={
        <>
          <p>保存后在「{PAGE_LABEL.canvas}」里挑选使用</p>
          <Button
            onClick={() => {
              typedStyle.clear();
              onClose();
            }}
          >
            取消
          </Button>
          <Button
            variant="primary"
            icon={<Check />}
            missing={unfilled({ 风格名称: name, 提示词正文: prompt })}
            busy={saving}
            busyText="保存中…"
            onClick={() => void submit()}
          >
            保存风格
          </Button>
        </>
      }
    >
      <Form>
        <FormRow>
          <Field label="风格名称">
            <TextField
              placeholder="如 冷调雨夜电影感"
              spellCheck={false}
              value={name}
              onChange={(name) => change({ name })}
            />
          </Field>
          <Field label="适用体裁">
            <Select value={genre} options={GENRES} onChange={(genre) => change({ genre })} />
          </Field>
        </FormRow>
        <fieldset className={styles.kinds} aria-label="风格类型">
          <p>风格类型（kind）</p>
          {STYLE_KINDS.map((id) => {
            const { icon: Icon, label } = KIND_META[id];
            return (
              <Tile
                key={id}
                icon={<Icon aria-hidden />}
                label={label}
                desc={<code>{id}</code>}
                trailing={kind === id && <Check aria-hidden />}
                pressed={kind === id}
                onClick={() => change({ kind: id })}
              />
            );
          })}
        </fieldset>
        <Field label="描述（选填）">
          <TextField
            placeholder="一句话说明适用场景与视觉基调"
            value={description}
            onChange={(description) => change({ description })}
          />
        </Field>
        <Field
          label="提示词正文（prompt）"
          hint="建议使用英文视觉词 + 中文风格约束组合，单条控制在 400 字符内。"
        >
          <TextArea
            savedBy={typedStyle}
            code
            rows={7}
            placeholder="如：cinematic night, rainy streets, low-key lighting, film grain, 35mm, muted teal & gold"
            value={prompt}
            onChange={(prompt) => change({ prompt })}
          />
        </Field>
        <Note>
          本地风格与远程下发风格共同构成目录，在画布上挑选后接到提示词末尾。{STYLE_OF_TEXTS}
        </Note>
      </Form>
    </Modal>
  );
}
