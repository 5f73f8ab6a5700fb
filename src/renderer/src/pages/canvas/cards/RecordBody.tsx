import { ScanLine } from "lucide-react";
import type { StructuralView } from "../../../canvas/viewTypes.ts";
import styles from "./cardBody.module.css";
import { Prose } from "./Prose.tsx";

const EMPTY_TEXT: Record<StructuralView["type"], string> = {
  chapter: "（暂无梗概）",
  scene: "（暂无场景梗概）",
  shot: "（暂无画面动作）",
  character: "（暂无外貌描述）",
  worldbook: "（暂无词条内容）",
};

/** What the card of a project's record says. */
export function RecordBody({ view }: { view: StructuralView }) {
  const { type, body } = view;
  return (
    <>
      <Prose lines={type === "worldbook" ? 3 : 2}>{body || EMPTY_TEXT[type]}</Prose>
      {type === "shot" && view.dialogue && (
        <p className={styles.line} title={view.dialogue}>
          <b>台词</b>
          <span>{view.dialogue}</span>
        </p>
      )}
      {type === "shot" && view.prompt && (
        <p className={styles.prompt} title={view.prompt}>
          <ScanLine aria-hidden />
          <span>{view.prompt}</span>
        </p>
      )}
      {type === "character" && view.entity.variations.length > 0 && (
        <p className={styles.chips}>
          {view.entity.variations.slice(0, 2).map((variation) => (
            <span key={variation.id}>{variation.label}</span>
          ))}
        </p>
      )}
    </>
  );
}
