import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { Button } from "../../widgets/Button.tsx";
import { Modal } from "../../widgets/Modal.tsx";
import { loadProductProfile } from "../profile.ts";
import type { NameChange } from "./wizard.ts";

interface RenamedProductProps {
  /** The name that the wizard knows. */
  name: string;
  onAnswer: (answer: NameChange) => void;
  onClose: () => void;
}

/** Asks what only the creator knows. */
export function RenamedProduct({ name, onAnswer, onClose }: RenamedProductProps) {
  return (
    <Modal
      open
      width="narrow"
      title="只是改名，还是换了产品？"
      onClose={onClose}
      footer={
        <>
          <Button onClick={() => onAnswer("another")}>换了产品</Button>
          <Button variant="primary" onClick={() => onAnswer("renamed")}>
            只是改名
          </Button>
        </>
      }
    >
      <p>
        {`档案里的「${name}」现在叫「${loadProductProfile().name}」。只是改名，写好的内容和视频都留着，内容里也改用新名字；换了产品，这里就从头开始，写好的仍在「${PAGE_LABEL.chat}」里。`}
      </p>
    </Modal>
  );
}
