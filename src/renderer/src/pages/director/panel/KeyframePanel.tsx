import { Plus } from "lucide-react";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { addKeyframe } from "../sceneActions.ts";
import { currentIndex, useDirector } from "../useDirector.ts";
import styles from "./KeyframePanel.module.css";
import { KeyframeRow } from "./KeyframeRow.tsx";
import { PromptCard } from "./PromptCard.tsx";
import { RemovedKeyframeLine } from "./RemovedKeyframeLine.tsx";
import { ShotCard } from "./ShotCard.tsx";

export function KeyframePanel() {
  const keyframes = useDirector(({ scene }) => scene.keyframes);
  const selectedId = useDirector((state) => state.selectedId);
  const current = useDirector(currentIndex);
  return (
    <aside className={styles.panel} aria-label="方案">
      <header className={styles.head}>
        <h3>方案</h3>
        <span>{keyframes.length}</span>
        <IconButton icon={<Plus />} label="添加关键帧" size="sm" onClick={addKeyframe} />
      </header>
      {keyframes.length === 0 ? (
        <div className={styles.empty}>
          <b>还没有关键帧</b>
          <p>从当前机位添加第一颗镜头，开始编排运镜。</p>
        </div>
      ) : (
        <ol className={styles.list} data-scrolls>
          {keyframes.map((keyframe, index) => (
            <KeyframeRow
              key={keyframe.id}
              keyframe={keyframe}
              position={index + 1}
              isLast={index === keyframes.length - 1}
              isSelected={keyframe.id === selectedId}
              isCurrent={index === current}
            />
          ))}
        </ol>
      )}
      <RemovedKeyframeLine />
      <ShotCard />
      <PromptCard />
    </aside>
  );
}
