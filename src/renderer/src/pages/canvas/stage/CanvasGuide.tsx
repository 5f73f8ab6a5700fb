import { Bot, RotateCw, Sparkles, Type, X } from "lucide-react";
import { useMemo } from "react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { go } from "../../../shell/router.ts";
import { Button } from "../../../widgets/Button.tsx";
import { classNames } from "../../../widgets/classNames.ts";
import { IconButton } from "../../../widgets/IconButton.tsx";
import styles from "./CanvasGuide.module.css";
import { createNodeAt } from "./nodeActions.ts";
import { openGuide, useClosedGuides } from "./openGuide.ts";

/** Says what the canvas lacks, until it is there or nobody wants to hear it. */
export function CanvasGuide() {
  const project = useCanvas((state) => state.project);
  const nodes = useCanvas((state) => state.nodes);
  const isWorking = useCanvas((state) => state.selectedId !== null);
  const closed = useClosedGuides();
  const { load, toggleChat } = useCanvas.getState();
  const guide = useMemo(() => openGuide({ project, nodes }, closed), [project, nodes, closed]);
  // It would lie over the card that one works on.
  if (!project || !guide || isWorking) return null;
  return (
    <section
      className={classNames(styles.guide, nodes.length === 0 && styles.centred)}
      aria-label={guide.title}
    >
      <header>
        <Sparkles size={18} aria-hidden />
        <h2>{guide.title}</h2>
        <IconButton
          size="sm"
          icon={<X />}
          label="关闭引导"
          title="关闭"
          onClick={() => useClosedGuides.setState({ [project.id]: true })}
        />
      </header>
      <p>{guide.text}</p>
      <footer>
        <Button size="sm" icon={<Type />} onClick={() => createNodeAt("text")}>
          新建文本节点
        </Button>
        <Button size="sm" icon={<Bot />} onClick={() => toggleChat(true)}>
          打开画布助手
        </Button>
        <Button size="sm" variant="primary" onClick={() => go.workbench(project.id)}>
          {guide.action}
        </Button>
        <Button size="sm" variant="quiet" icon={<RotateCw />} onClick={() => load(project.id)}>
          刷新画布
        </Button>
      </footer>
    </section>
  );
}
