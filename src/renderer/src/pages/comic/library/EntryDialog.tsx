import type { EntryKind } from "../../../../../shared/work/addedEntry.ts";
import { typedForm } from "../../../stores/typed/typedForm.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form } from "../../../widgets/Form.tsx";
import { Modal } from "../../../widgets/Modal.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { TextArea, TextField } from "../../../widgets/TextField.tsx";
import { withEntry } from "./newAssets.ts";
import type { AssetEdits } from "./useAssetEdits.ts";

const PLACEHOLDERS: Record<EntryKind, { key: string; content: string }> = {
  场景: { key: "如：旧宅 · 雪夜", content: "场景氛围、陈设、光线…" },
  道具: { key: "如：半块青铜令牌", content: "外观、来历、剧情作用…" },
};

const typedEntries = typedForm("worldbookEntry", { key: "", content: "" });

export function EntryDialog({
  projectId,
  kind,
  isSaving,
  save,
  onClose,
}: {
  projectId: string;
  kind: EntryKind;
  isSaving: boolean;
  save: AssetEdits["save"];
  onClose: () => void;
}) {
  const toast = useToast();
  const place = `${projectId}/${kind}`;
  const { key, content } = typedEntries.use(place);
  const close = () => {
    typedEntries.clear(place);
    onClose();
  };

  async function submitEntry() {
    if (isSaving) return;
    const name = key.trim();
    if (!name) {
      toast("请填写名称", "error");
      return;
    }
    const isSaved = await save(
      (project) => ({ worldbook: withEntry(project, kind, { key, content }) }),
      () => `已新增${kind}「${name}」`,
    );
    if (isSaved) close();
  }

  return (
    <Modal
      open
      width="narrow"
      onClose={onClose}
      title={`新增${kind}`}
      footer={
        <>
          <Button onClick={close}>取消</Button>
          <Button variant="primary" busy={isSaving} onClick={() => void submitEntry()}>
            保存词条
          </Button>
        </>
      }
    >
      <Form onSubmit={() => void submitEntry()}>
        <Field label="名称 *">
          <TextField
            placeholder={PLACEHOLDERS[kind].key}
            value={key}
            onChange={(key) => typedEntries.change({ key }, place)}
          />
        </Field>
        <Field label="描述">
          <TextArea
            savedBy={typedEntries}
            rows={4}
            placeholder={PLACEHOLDERS[kind].content}
            value={content}
            onChange={(content) => typedEntries.change({ content }, place)}
          />
        </Field>
        <Note>将以「{kind}·名称」写入作品世界观词条，供后续分镜 / 生图引用。</Note>
      </Form>
    </Modal>
  );
}
