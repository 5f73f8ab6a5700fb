/*
 * Shows why the canvas could not be loaded and offers two ways on: loading the same project again
 * through the canvas store, or going back to its workbench. The reason is displayed as the caller
 * passes it.
 */
import { LayoutGrid } from "lucide-react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { go } from "../../../shell/router.ts";
import { Button } from "../../../widgets/Button.tsx";
import { EmptyState } from "../../../widgets/EmptyState.tsx";
import styles from "./LoadFailure.module.css";

export function LoadFailure({ projectId, reason }: { projectId: string; reason: string }) {
  return (
    <div className={styles.failure} role="alert">
      <EmptyState
        icon={<LayoutGrid size={24} />}
        title="画布载入失败"
        desc={reason}
        action={
          <>
            <Button variant="primary" onClick={() => useCanvas.getState().load(projectId)}>
              重试
            </Button>
            <Button onClick={() => go.workbench(projectId)}>返回工坊</Button>
          </>
        }
      />
    </div>
  );
}
