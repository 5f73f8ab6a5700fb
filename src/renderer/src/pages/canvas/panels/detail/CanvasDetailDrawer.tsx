import { useEffect, useEffectEvent } from "react";
import type { Project } from "../../../../../../shared/types/project.ts";
import type { CanvasNodeView } from "../../../../canvas/viewTypes.ts";
import { copyAndTell } from "../../../../stores/ui/copyAndTell.ts";
import { Badge } from "../../../../widgets/Badge.tsx";
import { Button } from "../../../../widgets/Button.tsx";
import { Drawer } from "../../../../widgets/Drawer.tsx";
import styles from "./CanvasDetailDrawer.module.css";
import { FreeNodeEditor } from "./FreeNodeEditor.tsx";
import { RecordSheet } from "./RecordSheet.tsx";

/** One node in full: a record of the project to read, a free node to edit. */
export function CanvasDetailDrawer({
  view,
  project,
  onClose,
  onOpenWorkbench,
}: {
  /** Nothing closes the drawer. */
  view: CanvasNodeView | undefined;
  project: Project;
  onClose: () => void;
  onOpenWorkbench: (chapterId?: string) => void;
}) {
  const isOpen = view !== undefined;
  const close = useEffectEvent(onClose);

  // A node that is gone took its view along; the page has to hear that nothing is open any more.
  useEffect(() => {
    if (!isOpen) close();
  }, [isOpen]);

  if (!view) return null;
  const isFree = "free" in view;
  return (
    <Drawer
      open
      onClose={onClose}
      lead={<Badge tone={view.badge.tone}>{view.badge.text}</Badge>}
      title={<span className={styles.title}>{view.title}</span>}
      footer={
        isFree ? (
          <>
            <Button
              className={styles.main}
              onClick={() => copyAndTell(JSON.stringify(view.data, null, 2), "节点数据已复制")}
            >
              复制节点 JSON
            </Button>
            <Button onClick={onClose}>关闭</Button>
          </>
        ) : (
          <>
            <Button
              className={styles.main}
              variant="primary"
              onClick={() => onOpenWorkbench("chapterId" in view ? view.chapterId : undefined)}
            >
              在工坊中打开
            </Button>
            <Button onClick={() => copyAndTell(view.title, "标题已复制")}>复制标题</Button>
          </>
        )
      }
    >
      {isFree ? (
        <FreeNodeEditor key={view.id} view={view} onClose={onClose} />
      ) : (
        <RecordSheet view={view} project={project} />
      )}
    </Drawer>
  );
}
