import { type ReactNode, useLayoutEffect, useRef } from "react";
import { MenuLayer } from "../../../widgets/Menu.tsx";
import { windowPointOf } from "../stage/stagePoint.ts";
import { changeOverlay } from "../stage/useStage.ts";

export const closeMenu = () => changeOverlay({ type: "close-menu" });

/** A menu whose corner stands at a point of the stage. */
export function PointMenu({
  x,
  y,
  maxHeight,
  label,
  children,
}: {
  x: number;
  y: number;
  maxHeight: number;
  label: string;
  children: ReactNode;
}) {
  const layer = useRef<HTMLDivElement>(null);
  const panel = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    layer.current?.showPopover();
    const corner = windowPointOf({ x, y });
    if (!panel.current) return;
    Object.assign(panel.current.style, {
      left: `${corner.x}px`,
      top: `${corner.y}px`,
      maxHeight: `${maxHeight}px`,
    });
  }, [x, y, maxHeight]);

  return (
    <MenuLayer layer={layer} panel={panel} label={label} onClose={closeMenu}>
      {children}
    </MenuLayer>
  );
}
