import { ChevronDown, ChevronUp, Copy, Ellipsis } from "lucide-react";
import { type FocusEvent, type KeyboardEvent, type MouseEvent, memo, useState } from "react";
import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import { COLLAPSED_HEIGHT } from "../../../canvas/cardSizes.ts";
import { NODE_TONE } from "../../../canvas/nodeTone.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import type { CanvasNodeView } from "../../../canvas/viewTypes.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { classNames } from "../../../widgets/classNames.ts";
import { IconTile } from "../../../widgets/IconTile.tsx";
import { nodeTypeIcon } from "../nodeTypeIcon.tsx";
import { isControl, openDetail, openNodeMenu } from "../stage/press.ts";
import { changeOverlay } from "../stage/useStage.ts";
import { revealNode } from "../stage/viewActions.ts";
import styles from "./CanvasNodeCard.module.css";
import { FreeNodeBody } from "./FreeNodeBody.tsx";
import { RecordBody } from "./RecordBody.tsx";

interface CanvasNodeCardProps {
  view: CanvasNodeView;
  /** Where the card enters its element, for what places it. */
  elements: Map<string, HTMLElement>;
  /** The node has just been made. */
  isNew: boolean;
  selected: boolean;
  dragging: boolean;
  linkSource: boolean;
  linkTarget: boolean;
}

/**
 * One node. Presses on it are the stage's: they may become a drag, a link or a pan. Its tools and ports
 * are only made while somebody is near.
 */
export const CanvasNodeCard = memo(function CanvasNodeCard({
  view,
  elements,
  isNew,
  selected,
  dragging,
  linkSource,
  linkTarget,
}: CanvasNodeCardProps) {
  const { id, type, title, subtitle, badge, meta, collapsed, width, height } = view;
  const [isHovered, setIsHovered] = useState(false);
  const [hasFocus, setHasFocus] = useState(false);
  const isNear = isHovered || hasFocus;
  const label = CANVAS_TYPE_TEXT[type];

  function select() {
    useCanvas.getState().select(id);
    changeOverlay({ type: "node-click" });
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.target !== event.currentTarget || event.key !== "Enter") return;
    event.preventDefault();
    if (selected) openDetail(id);
    else select();
  }

  /** Space that is held pans: whoever has done that has taken the focus from the card. */
  function onKeyUp(event: KeyboardEvent) {
    if (event.target === event.currentTarget && event.key === " ") select();
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a button can't hold the buttons of its tools
    <div
      ref={(element) => {
        if (element) elements.set(id, element);
        return () => {
          elements.delete(id);
        };
      }}
      role="button"
      tabIndex={0}
      aria-label={`${label}：${title}`}
      className={classNames(
        styles.card,
        isNew && styles.isNew,
        selected && styles.selected,
        dragging && styles.dragging,
        linkTarget && styles.linkTarget,
        linkSource && styles.linkSource,
      )}
      style={{ width, height: collapsed ? COLLAPSED_HEIGHT : height }}
      data-node-id={id}
      data-tone={NODE_TONE[type]}
      onClick={({ target, detail }) => {
        // A pointer's press has selected it already, unless it was to pan.
        if (detail === 0 && !isControl(target)) select();
      }}
      onKeyDown={onKeyDown}
      onKeyUp={onKeyUp}
      onPointerEnter={() => setIsHovered(true)}
      onPointerLeave={() => setIsHovered(false)}
      onFocus={({ target }) => {
        setHasFocus(true);
        // The keyboard also leads to cards beside the stage.
        if (target.matches(":focus-visible")) revealNode(id);
      }}
      onBlur={({ currentTarget, relatedTarget }: FocusEvent) =>
        setHasFocus(currentTarget.contains(relatedTarget as Node | null))
      }
    >
      <div className={classNames(styles.face, collapsed && styles.folded)}>
        <header className={styles.head}>
          <IconTile
            className={styles.tile}
            icon={nodeTypeIcon(type)}
            tone={NODE_TONE[type]}
            size={22}
          />
          <h3>{title}</h3>
          <Badge tone={badge.tone}>{badge.text}</Badge>
          {(isNear || selected) && <Tools id={id} collapsed={collapsed} />}
        </header>
        {!collapsed && (
          <>
            {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
            {"free" in view ? <FreeNodeBody view={view} /> : <RecordBody view={view} />}
            {meta.length > 0 && (
              <dl className={styles.meta}>
                {meta.slice(0, 3).map(({ label, value }) => (
                  <div key={label}>
                    <dt>{label}</dt>
                    <dd>{value}</dd>
                  </div>
                ))}
              </dl>
            )}
            {isNear && (
              <button
                type="button"
                className={styles.copy}
                title="复制标题"
                aria-label="复制标题"
                onClick={() => copyAndTell(title, "标题已复制")}
              >
                <Copy size={15} />
              </button>
            )}
          </>
        )}
        {"free" in view && <i className={styles.corner} />}
      </div>
      {(isNear || selected || linkSource || linkTarget) && (
        <>
          <button
            type="button"
            tabIndex={-1}
            className={styles.port}
            data-port="in"
            title="输入端口：把连线拖到本节点即可建立引用"
            aria-label={`${label}输入端口`}
          />
          <button
            type="button"
            tabIndex={-1}
            className={styles.port}
            data-port="out"
            title="输出端口：按住拖到另一个节点建立引用关联"
            aria-label={`${label}输出端口`}
          />
        </>
      )}
    </div>
  );
});

function Tools({ id, collapsed }: { id: string; collapsed: boolean }) {
  const openMenu = ({ nativeEvent }: MouseEvent) => openNodeMenu(id, nativeEvent);
  return (
    <span className={styles.tools}>
      <button type="button" title="节点菜单" aria-label="节点菜单" onClick={openMenu}>
        <Ellipsis size={15} />
      </button>
      <button
        type="button"
        title={collapsed ? "展开" : "折叠"}
        aria-label={collapsed ? "展开节点" : "折叠节点"}
        onClick={() => useCanvas.getState().toggleCollapsed(id)}
      >
        {collapsed ? <ChevronDown size={15} /> : <ChevronUp size={15} />}
      </button>
    </span>
  );
}
