import { Copy, Sparkles, WandSparkles } from "lucide-react";
import type { CharacterCard, Project } from "../../../shared/types/project.ts";
import { characterPrompt } from "../canvas/prompts.ts";
import { copyAndTell } from "../stores/ui/copyAndTell.ts";
import { useToast } from "../stores/ui/ui.ts";
import { Button } from "../widgets/Button.tsx";
import { Modal } from "../widgets/Modal.tsx";
import { Note } from "../widgets/Note.tsx";
import { writeIntoAppearance } from "./appearance.ts";
import { ThreeViewGrid } from "./ThreeViewGrid.tsx";
import styles from "./ThreeViewModal.module.css";

export interface ThreeViewModalProps {
  /** The dialog is open while there is one, and shows it as it was then. */
  character: CharacterCard | null;
  project: Project;
  onClose: () => void;
}

export function ThreeViewModal({ character, project, onClose }: ThreeViewModalProps) {
  const toast = useToast();
  if (!character) return null;
  const prompt = characterPrompt(character);

  async function write(characterId: string) {
    if (await writeIntoAppearance(project.id, characterId, prompt)) {
      toast("提示词已写入角色外貌描述", "success");
    } else toast("写入失败，请稍后重试", "error");
  }

  return (
    <Modal
      open
      onClose={onClose}
      title={
        <span className={styles.title}>
          <WandSparkles aria-hidden />
          生成三视图 · {character.name}
        </span>
      }
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            关闭
          </Button>
          <Button icon={<WandSparkles />} onClick={() => write(character.id)}>
            写入角色外貌
          </Button>
          <Button
            variant="primary"
            icon={<Copy />}
            onClick={() => copyAndTell(prompt, "三视图提示词已复制", "复制失败")}
          >
            复制提示词
          </Button>
        </>
      }
    >
      <div className={styles.body}>
        <ThreeViewGrid />
        <section className={styles.prompt}>
          <h3>EN · 三视图生图提示词（占位）</h3>
          <p lang="en">{prompt}</p>
        </section>
        <Note icon={<Sparkles aria-hidden />} tone="gold">
          占位能力：接入图像 API
          后将在此直接生成角色三视图并回填角色卡；当前可复制英文提示词，或写入角色外貌描述供后续生图复用（不会实际调用图像
          API）。
        </Note>
      </div>
    </Modal>
  );
}
