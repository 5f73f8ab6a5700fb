import { Trash2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { useUi } from "../../../stores/ui/ui.ts";
import { MenuItem, MenuPanel, MenuTitle } from "../../../widgets/Menu.tsx";
import { useFocusReturn } from "../../../widgets/useFocusReturn.ts";
import { deleteEdge } from "../stage/nodeActions.ts";
import type { CanvasOverlayState } from "../stage/overlay.ts";
import styles from "./EdgeMenu.module.css";

/** It stands on the stage without a layer around it: a press beside it is the stage's. */
export function EdgeMenu({
  menu: { edgeId, x, y, maxHeight },
}: {
  menu: NonNullable<CanvasOverlayState["edgeMenu"]>;
}) {
  const panel = useRef<HTMLDivElement>(null);
  useFocusReturn();
  useEffect(() => panel.current?.querySelector("button")?.focus({ preventScroll: true }), []);

  function remove() {
    if (!deleteEdge(edgeId)) useUi.getState().toast("删除失败：连线不存在", "error");
  }

  return (
    <MenuPanel
      ref={panel}
      className={styles.menu}
      style={{ left: x, top: y, maxHeight }}
      aria-label="连线菜单"
      onContextMenu={(event) => event.preventDefault()}
    >
      <MenuTitle>引用关联</MenuTitle>
      <MenuItem danger icon={<Trash2 />} onClick={remove}>
        删除关联
      </MenuItem>
    </MenuPanel>
  );
}
