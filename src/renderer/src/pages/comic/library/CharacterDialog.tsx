import type { CharacterRole } from "../../../../../shared/types/project.ts";
import { CHARACTER_ROLE_TEXT } from "../../../stores/projects/projectLabels.ts";
import { typedForm } from "../../../stores/typed/typedForm.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { Modal } from "../../../widgets/Modal.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { type CharacterForm, EMPTY_FORM, withCharacter } from "./newAssets.ts";
import type { AssetEdits } from "./useAssetEdits.ts";

const ROLE_OPTIONS = Object.entries(CHARACTER_ROLE_TEXT).map(([value, label]) => ({
  value: value as CharacterRole,
  label,
}));

const typedCharacters = typedForm("character", EMPTY_FORM);

export function CharacterDialog({
  projectId,
  isSaving,
  save,
  onClose,
}: {
  projectId: string;
  isSaving: boolean;
  save: AssetEdits["save"];
  onClose: () => void;
}) {
  const toast = useToast();
  const form = typedCharacters.use(projectId);
  const change = (fields: Partial<CharacterForm>) => typedCharacters.change(fields, projectId);
  async function submitCharacter() {
    if (isSaving) return;
    const name = form.name.trim();
    if (!name) {
      toast("请填写角色名", "error");
      return;
    }
    const isSaved = await save(
      (project) => ({ characters: withCharacter(project, form) }),
      () => `已新增角色「${name}」`,
    );
    if (!isSaved) return;
    typedCharacters.clear(projectId);
    onClose();
  }

  return (
    <Modal
      open
      onClose={onClose}
      title="新增角色"
      footer={
        <>
          <Button onClick={onClose}>取消</Button>
          <Button variant="primary" busy={isSaving} onClick={() => void submitCharacter()}>
            保存角色
          </Button>
        </>
      }
    >
      <Form onSubmit={() => void submitCharacter()}>
        <Field label="角色名 *">
          <TextField
            placeholder="如：顾晚"
            value={form.name}
            onChange={(name) => change({ name })}
          />
        </Field>
        <Field label="定位">
          <Select options={ROLE_OPTIONS} value={form.role} onChange={(role) => change({ role })} />
        </Field>
        <Field label="外貌（视觉描述，用于三视图 / 生图）">
          <TextArea
            savedBy={typedCharacters}
            placeholder="25 岁，红唇冷脸，耳后有小颗泪痣…"
            value={form.appearance}
            onChange={(appearance) => change({ appearance })}
          />
        </Field>
        <Field label="人设（性格 / 动机 / 说话风格）">
          <TextArea
            savedBy={typedCharacters}
            placeholder="落魄千金，蛰伏三年完成复仇布局，台词克制…"
            value={form.profile}
            onChange={(profile) => change({ profile })}
          />
        </Field>
        <Field label="变体（每行一条，可写「标签：描述」）">
          <TextArea
            savedBy={typedCharacters}
            placeholder={"落魄期：素色旧大衣，眼神隐忍\n复仇归来：黑色高定西装，红唇"}
            value={form.variations}
            onChange={(variations) => change({ variations })}
          />
        </Field>
      </Form>
    </Modal>
  );
}
