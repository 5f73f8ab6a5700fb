import { useCanvas } from "../../../canvas/useCanvas.ts";
import { CanvasNodeSettingsPanel } from "../panels/settings/CanvasNodeSettingsPanel.tsx";
import { openDetail } from "./press.ts";
import { uploadToNode } from "./uploads.ts";
import { useStage } from "./useStage.ts";

/**
 * The settings of the selected free node, while nothing else is open on the stage. They make way for a
 * link that is being drawn: the card it is meant for may lie under them.
 */
export function NodeSettings() {
  const view = useCanvas(({ views, selectedId }) =>
    selectedId ? views.find(({ id }) => id === selectedId) : undefined,
  );
  const filters = useCanvas((state) => state.filters);
  const isCovered = useStage(
    ({ overlay, link }) => link !== null || Object.values(overlay).some(Boolean),
  );
  if (!view || !("free" in view) || !filters[view.type] || isCovered) return null;
  return (
    <CanvasNodeSettingsPanel
      key={view.id}
      view={view}
      onClose={() => useCanvas.getState().select(null)}
      onOpenDetail={() => openDetail(view.id)}
      onUploadFile={(file) => uploadToNode(view.id, file)}
    />
  );
}
