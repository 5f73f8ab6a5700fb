import { Package } from "lucide-react";
import { useEffect } from "react";
import { AssetCenter } from "../../../assets/AssetCenter.tsx";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { PanelHead } from "../panels/PanelHead.tsx";
import styles from "./AssetPanel.module.css";
import { stageSize } from "./stageSize.ts";
import { uncoverSelected } from "./viewActions.ts";

/** The project's assets beside its canvas. */
export function AssetPanel() {
  const isOpen = useCanvas((state) => state.assetOpen);
  const project = useCanvas((state) => state.project);
  const isShown = isOpen && project !== null;
  useEffect(() => {
    if (!isShown) return;
    uncoverSelected();
    return stageSize.subscribe(uncoverSelected);
  }, [isShown]);
  if (!isShown) return null;
  return (
    <aside className={styles.panel} aria-label="资产中心">
      <PanelHead
        icon={<Package size={18} aria-hidden />}
        title="资产中心"
        closeLabel="关闭资产中心"
        closeTitle="关闭"
        onClose={() => useCanvas.getState().toggleAsset(false)}
      />
      <AssetCenter project={project} compact />
    </aside>
  );
}
