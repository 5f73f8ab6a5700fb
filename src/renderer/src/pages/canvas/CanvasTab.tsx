import { useCanvas } from "../../canvas/useCanvas.ts";
import { go } from "../../shell/router.ts";
import styles from "./CanvasTab.module.css";
import { CanvasChatPanel } from "./panels/chat/CanvasChatPanel.tsx";
import { CanvasComposer } from "./panels/composer/CanvasComposer.tsx";
import { CanvasDetailDrawer } from "./panels/detail/CanvasDetailDrawer.tsx";
import { CanvasStage } from "./stage/CanvasStage.tsx";
import { uploadFiles } from "./stage/uploads.ts";
import { changeOverlay, useStage } from "./stage/useStage.ts";
import { focusNode } from "./stage/viewActions.ts";

/** Stays as it is while another tab is shown: stage, talk and half-written prompt. */
export function CanvasTab({ projectId, hidden }: { projectId: string; hidden: boolean }) {
  const hasProject = useCanvas((state) => state.project !== null);
  const chatOpen = useCanvas((state) => state.chatOpen);
  return (
    <div className={styles.tab} hidden={hidden}>
      <div className={styles.body}>
        <CanvasStage projectId={projectId} />
        {chatOpen && hasProject && (
          <CanvasChatPanel
            projectId={projectId}
            onClose={() => useCanvas.getState().toggleChat(false)}
            onFocusNode={(nodeId) => focusNode(nodeId, 1)}
          />
        )}
      </div>
      <CanvasComposer onUploadFiles={uploadFiles} />
      <NodeDetails projectId={projectId} />
    </div>
  );
}

function NodeDetails({ projectId }: { projectId: string }) {
  const project = useCanvas((state) => state.project);
  const detailId = useStage(({ overlay }) => overlay.detailId);
  const view = useCanvas(({ views }) =>
    detailId ? views.find(({ id }) => id === detailId) : undefined,
  );
  return (
    project && (
      <CanvasDetailDrawer
        view={view}
        project={project}
        onClose={() => changeOverlay({ type: "close-detail" })}
        onOpenWorkbench={(chapterId) => go.workbench(projectId, chapterId)}
      />
    )
  );
}
