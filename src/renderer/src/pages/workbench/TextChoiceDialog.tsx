import { Button } from "../../widgets/Button.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { useChapterEditor } from "./chapterEditor.ts";

/** Asks which text stays when another one was stored under the typed one. */
export function TextChoiceDialog() {
  const choose = useChapterEditor((state) => state.choose);
  return (
    <Modal
      open={choose !== null}
      onClose={() => choose?.(null)}
      title="留下哪一份正文？"
      width="narrow"
      footer={
        <>
          <Button onClick={() => choose?.(null)}>先不保存</Button>
          <Button onClick={() => choose?.("stored")}>换成新的正文</Button>
          <Button variant="primary" onClick={() => choose?.("typed")}>
            留下我写的
          </Button>
        </>
      }
    >
      这一章在你写的时候保存了新的正文。留下你写的会盖掉它；换成新的正文会放弃你还没有保存的改动。
    </Modal>
  );
}
