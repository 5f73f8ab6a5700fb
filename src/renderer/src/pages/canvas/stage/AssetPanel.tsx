import { Package, X } from "lucide-react";
import { AssetCenter } from "../../../assets/AssetCenter.tsx";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { IconButton } from "../../../widgets/IconButton.tsx";
import styles from "./AssetPanel.module.css";

/** The project's assets beside its canvas. */
export function AssetPanel() {
  const isOpen = useCanvas((state) => state.assetOpen);
  const project = useCanvas((state) => state.project);
  if (!isOpen || !project) return null;
  return (
    <aside className={styles.panel} aria-label="资产中心">
      <header>
        <Package size={18} aria-hidden />
        <h2>资产中心</h2>
        <IconButton
          icon={<X />}
          label="关闭资产中心"
          title="关闭"
          onClick={() => useCanvas.getState().toggleAsset(false)}
        />
      </header>
      <AssetCenter project={project} compact />
    </aside>
  );
}
