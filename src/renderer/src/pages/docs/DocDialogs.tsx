/*
 * Shows the dialog that the docs store asks for: create, rename or delete a document. `DocDialogs`
 * picks it by `dialog.type`, and the answer goes back to the store as an action, while cancelling
 * asks for `null`. What is typed lives in the dialog's own state until it is confirmed.
 */
import { type FocusEvent, useState } from "react";
import type { DocKind, WorkspaceDoc } from "../../../../shared/types/workspace.ts";
import { moveFocusByArrows } from "../../widgets/arrowKeys.ts";
import { Button } from "../../widgets/Button.tsx";
import { ConfirmDialog } from "../../widgets/ConfirmDialog.tsx";
import { Field, useFieldGroupProps } from "../../widgets/Field.tsx";
import { Form } from "../../widgets/Form.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { Tile } from "../../widgets/Tile.tsx";
import styles from "./DocDialogs.module.css";
import { KIND_ICON } from "./docKindIcons.tsx";
import { DOC_KIND_META, DOC_KIND_ORDER, titleOf } from "./docKinds.ts";
import { uniqueDocTitle } from "./docList.ts";
import { useDocs } from "./useDocs.ts";

/** What is typed first takes the name's place, not that of its extension. */
function selectName({ currentTarget: field }: FocusEvent<HTMLInputElement>): void {
  // `notes.md` gets its first five characters selected. With no dot, or with the only one in front
  // as in `.md`, the whole value is selected. Of several dots the last one counts.
  const point = field.value.lastIndexOf(".");
  field.setSelectionRange(0, point > 0 ? point : field.value.length);
}

const close = () => useDocs.getState().ask(null);

export function DocDialogs() {
  // Each dialog is mounted only while asked for, so its fields start afresh the next time.
  const dialog = useDocs((state) => state.dialog);
  if (dialog?.type === "new") return <NewDocDialog />;
  if (dialog?.type === "rename") return <RenameDocDialog doc={dialog.doc} />;
  if (dialog?.type !== "delete") return null;
  const { doc } = dialog;
  return (
    <ConfirmDialog
      open
      onClose={close}
      title="删除工作区文档"
      desc={
        <>
          <p>
            确定删除「<b>{titleOf(doc)}</b>」？
          </p>
          <p>已打开的标签会一并关闭，保存后无法恢复。故事正文与章节数据不受影响。</p>
        </>
      }
      dangerText="确认删除"
      onConfirm={() => useDocs.getState().removeDoc(doc)}
    />
  );
}

function NewDocDialog() {
  const docs = useDocs((state) => state.docs);
  const [kind, setKind] = useState<DocKind>("story");
  /** Null until the creator types one: it follows the kind then. */
  const [typed, setTyped] = useState<string | null>(null);
  // Derived at each render, so another kind brings another default name until something is typed.
  // An emptied field is `""`, not null, and therefore stays empty instead of filling itself again.
  const title = typed ?? uniqueDocTitle(docs, DOC_KIND_META[kind].defaultTitle);
  // Serves both the form's submit and the footer's button, which stands outside the form.
  const create = () => useDocs.getState().createDoc(kind, title);
  return (
    <Modal
      open
      onClose={close}
      title="新建工作区文档"
      footer={
        <>
          <Button onClick={close}>取消</Button>
          <Button variant="primary" onClick={create}>
            创建并打开
          </Button>
        </>
      }
    >
      <Form onSubmit={create}>
        <Field
          label="文件名"
          hint={
            <>
              未填写扩展名时自动补 <code>.md</code>；同名文件会自动追加序号。
            </>
          }
        >
          <TextField
            value={title}
            placeholder="例如：第 1 集分镜.md"
            spellCheck={false}
            onFocus={selectName}
            onChange={setTyped}
          />
        </Field>
        <Field label="文档类型">
          <KindChoice value={kind} onChange={setKind} />
        </Field>
      </Form>
    </Modal>
  );
}

function KindChoice({ value, onChange }: { value: DocKind; onChange: (kind: DocKind) => void }) {
  // One radio is in the tab order, the chosen one; arrows move on from there. The tile that
  // `moveFocusByArrows` returns is clicked, so focus and choice move together, and when it returns
  // none nothing changes.
  return (
    <div
      {...useFieldGroupProps()}
      className={styles.kinds}
      role="radiogroup"
      onKeyDown={(event) => moveFocusByArrows(event, "[role=radio]", "row")?.click()}
    >
      {DOC_KIND_ORDER.map((kind) => {
        // Texts and icon are looked up by kind, so a kind added to `DOC_KIND_ORDER` needs an entry
        // in both tables.
        const { label, hint } = DOC_KIND_META[kind];
        const Icon = KIND_ICON[kind];
        return (
          <Tile
            key={kind}
            role="radio"
            aria-checked={kind === value}
            tabIndex={kind === value ? 0 : -1}
            icon={<Icon aria-hidden />}
            label={label}
            desc={hint}
            onClick={() => onChange(kind)}
          />
        );
      })}
    </div>
  );
}

function RenameDocDialog({ doc }: { doc: WorkspaceDoc }) {
  // The title is read when the dialog opens; later changes of `doc` don't overwrite what is typed.
  // The hint reads from `doc` itself and keeps showing the old name.
  const [title, setTitle] = useState(titleOf(doc));
  const rename = () => useDocs.getState().renameDoc(doc, title);
  return (
    <Modal
      open
      onClose={close}
      title="重命名文档"
      width="narrow"
      footer={
        <>
          <Button onClick={close}>取消</Button>
          <Button variant="primary" onClick={rename}>
            保存名称
          </Button>
        </>
      }
    >
      <Form onSubmit={rename}>
        <Field label="文件名" hint={`原名：${titleOf(doc)}`}>
          <TextField value={title} spellCheck={false} onFocus={selectName} onChange={setTitle} />
        </Field>
      </Form>
    </Modal>
  );
}
