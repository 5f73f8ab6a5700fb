/*
 * Renders the menu that the overlay state holds. The reducer clears the others whenever it opens
 * one, so the three conditions don't compete and their order doesn't matter.
 */
import { CanvasContextMenu } from "../menus/CanvasContextMenu.tsx";
import { CanvasStageMenu } from "../menus/CanvasStageMenu.tsx";
import { EdgeMenu } from "../menus/EdgeMenu.tsx";
import { useStage } from "./useStage.ts";

export function StageMenus({ projectId }: { projectId: string }) {
  const { nodeMenu, stageMenu, edgeMenu } = useStage((state) => state.overlay);
  return (
    <>
      {edgeMenu && <EdgeMenu key={edgeMenu.edgeId} menu={edgeMenu} />}
      {nodeMenu && <CanvasContextMenu projectId={projectId} menu={nodeMenu} />}
      {stageMenu && <CanvasStageMenu menu={stageMenu} />}
    </>
  );
}
