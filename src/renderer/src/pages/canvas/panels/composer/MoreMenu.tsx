import { ListPlus, Palette, WandSparkles } from "lucide-react";
import { useEffect, useRef } from "react";
import { Badge } from "../../../../widgets/Badge.tsx";
import { MenuItem, MenuPanel, MenuTitle } from "../../../../widgets/Menu.tsx";
import { useFocusReturn } from "../../../../widgets/useFocusReturn.ts";
import { usePopover } from "../../../../widgets/usePopover.ts";
import styles from "./MoreMenu.module.css";

const NEW = (
  <Badge soft tone="gold">
    NEW
  </Badge>
);

/** What the composer can draw from. */
export function MoreMenu({
  anchor,
  onStyles,
  onEffects,
  onPresets,
}: {
  anchor: Element;
  onStyles: () => void;
  onEffects: () => void;
  onPresets: () => void;
}) {
  const panel = useRef<HTMLDivElement>(null);
  useFocusReturn();
  usePopover(panel, panel, anchor, "above", "end");

  useEffect(() => panel.current?.querySelector("button")?.focus(), []);

  return (
    <MenuPanel ref={panel} popover="manual" className={styles.menu} aria-label="素材库">
      <MenuTitle>素材库</MenuTitle>
      <MenuItem icon={<Palette />} hint={NEW} onClick={onStyles}>
        风格库
      </MenuItem>
      <MenuItem icon={<WandSparkles />} hint={NEW} onClick={onEffects}>
        特效库
      </MenuItem>
      <MenuItem icon={<ListPlus />} onClick={onPresets}>
        预设提示词
      </MenuItem>
    </MenuPanel>
  );
}
