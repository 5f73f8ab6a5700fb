import { ChevronRight, Maximize, MessageSquare, Plus, RotateCcw } from "lucide-react";
import { useState } from "react";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { MenuItem, MenuSeparator, MenuTitle } from "../../../widgets/Menu.tsx";
import { NEW_NODE_ITEMS } from "../nodeTypes.ts";
import { createNodeAt } from "../stage/nodeActions.ts";
import type { CanvasOverlayState } from "../stage/overlay.ts";
import { fitView, relayout } from "../stage/viewActions.ts";
import styles from "./CanvasStageMenu.module.css";
import { NodeTypeTile } from "./NodeTypeTile.tsx";
import { closeMenu, PointMenu } from "./PointMenu.tsx";

/** What can be done with the canvas, and a new node where it was pressed. */
export function CanvasStageMenu({
  menu: { worldX, worldY, ...place },
}: {
  menu: NonNullable<CanvasOverlayState["stageMenu"]>;
}) {
  const [isListOpen, setIsListOpen] = useState(false);
  const after = (act: () => void) => () => {
    closeMenu();
    act();
  };
  return (
    <PointMenu {...place} label="画布菜单">
      <MenuTitle>
        在此新建 · x {worldX} / y {worldY}
      </MenuTitle>
      <MenuItem
        icon={<Plus />}
        hint={<ChevronRight className={isListOpen ? styles.open : undefined} />}
        aria-haspopup="menu"
        aria-expanded={isListOpen}
        onClick={() => setIsListOpen(!isListOpen)}
      >
        在此新建
      </MenuItem>
      {isListOpen && (
        <div className={styles.list}>
          {NEW_NODE_ITEMS.map(({ type, label }) => (
            <MenuItem
              key={type}
              icon={<NodeTypeTile type={type} />}
              onClick={after(() => createNodeAt(type, { x: worldX, y: worldY }))}
            >
              {label}
            </MenuItem>
          ))}
        </div>
      )}
      <MenuSeparator />
      <MenuItem
        icon={<MessageSquare />}
        onClick={after(() => useCanvas.getState().toggleChat(true))}
      >
        打开画布助手
      </MenuItem>
      <MenuItem icon={<Maximize />} onClick={after(fitView)}>
        适应画布
      </MenuItem>
      <MenuItem icon={<RotateCcw />} onClick={after(relayout)}>
        重新布局（仅结构节点）
      </MenuItem>
    </PointMenu>
  );
}
