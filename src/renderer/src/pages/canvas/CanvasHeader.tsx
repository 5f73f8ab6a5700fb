import { BookOpen, ChevronLeft, Sparkles } from "lucide-react";
import { useMemo } from "react";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { useCanvas } from "../../canvas/useCanvas.ts";
import { go } from "../../shell/router.ts";
import { lastChapter } from "../../stores/projects/lastChapter.ts";
import { Button } from "../../widgets/Button.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { KindBadge } from "../../widgets/KindBadge.tsx";
import { Spinner } from "../../widgets/Spinner.tsx";
import styles from "./CanvasHeader.module.css";
import { countNodes } from "./nodeCounts.ts";

export function CanvasHeader({
  projectId,
  showsCanvas,
}: {
  projectId: string;
  /** Its figures, its saving and its assistant only belong to the canvas tab. */
  showsCanvas: boolean;
}) {
  const project = useCanvas((state) => state.project);
  const chatOpen = useCanvas((state) => state.chatOpen);
  const backToWorkbench = () => go.workbench(projectId, lastChapter(projectId));
  return (
    <header className={styles.head}>
      <IconButton icon={<ChevronLeft />} label="返回工坊" onClick={backToWorkbench} />
      <h1 title={project?.title}>{project?.title ?? "创作画布"}</h1>
      {project && <KindBadge kind={project.kind} plain />}
      {project && showsCanvas && <Statistics unit={PROJECT_KIND_META[project.kind].unit} />}
      <span className={styles.gap} />
      {showsCanvas && (
        <>
          <SaveState />
          <Button
            icon={<Sparkles />}
            title="画布助手（AI 对话控制画布）"
            aria-pressed={chatOpen}
            onClick={() => useCanvas.getState().toggleChat()}
          >
            画布助手
          </Button>
        </>
      )}
      <Button icon={<BookOpen />} onClick={backToWorkbench}>
        返回工坊
      </Button>
    </header>
  );
}

function Statistics({ unit }: { unit: string }) {
  const nodes = useCanvas((state) => state.nodes);
  const { chapter, scene, shot, character, worldbook, free } = useMemo(
    () => countNodes(nodes),
    [nodes],
  );
  return (
    <p className={styles.statistics}>
      {chapter} {unit} · {scene} 场 · {shot} 镜头 · {character} 角色 · {worldbook} 词条 · {free}{" "}
      自由节点
    </p>
  );
}

function SaveState() {
  const saving = useCanvas((state) => state.saving);
  const savedAt = useCanvas((state) => state.savedAt);
  const failure = useCanvas((state) => state.saveFailure);
  if (saving) {
    return (
      <p className={styles.saving} role="status">
        <Spinner size={12} />
        保存中…
      </p>
    );
  }
  if (failure !== null) {
    return (
      <p className={styles.failed} role="status" title={failure}>
        没有保存
        <Button size="sm" variant="quiet" onClick={() => useCanvas.getState().persistNow()}>
          重试
        </Button>
      </p>
    );
  }
  return <p className={styles.saving}>{savedAt === null ? "自动保存开启" : "已自动保存"}</p>;
}
