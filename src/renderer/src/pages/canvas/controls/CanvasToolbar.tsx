/*
 * Lays out the stage's buttons in three groups, and three menus that open above them. What the
 * buttons show comes from the canvas store; clicks go to the store's setters, to the imported
 * actions or to a menu. The only state kept here is which menu is open and on which button it
 * hangs, so opening one replaces another. The helpers `opens`, `frame` and `after` tie buttons,
 * menus and items to that state.
 */
import {
  Download,
  EyeOff,
  FileBraces,
  Funnel,
  Image,
  Link,
  Maximize,
  MessageSquare,
  Package,
  Plus,
  RotateCw,
  Spline,
} from "lucide-react";
import { type MouseEvent, useState } from "react";
import { CANVAS_TYPE_TEXT, NODE_TYPES } from "../../../../../shared/canvas/nodeTypes.ts";
import { NODE_TONE } from "../../../canvas/nodeTone.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { Menu, MenuItem, MenuTitle } from "../../../widgets/Menu.tsx";
import { onExportJson, onExportPng } from "../export/exportActions.ts";
import { NodeTypeTile } from "../menus/NodeTypeTile.tsx";
import { NEW_NODE_ITEMS } from "../nodeTypes.ts";
import { createNodeAt } from "../stage/nodeActions.ts";
import { fitView, relayoutAndFit } from "../stage/viewActions.ts";
import styles from "./CanvasToolbar.module.css";
import { ToolButton } from "./ToolButton.tsx";

/**
 * Joins a button to its menu: `opens` and `frame` have to be given the same name.
 */
type MenuName = "new" | "filter" | "export";

export function CanvasToolbar() {
  const showEdges = useCanvas((state) => state.showEdges);
  const showWeak = useCanvas((state) => state.showWeak);
  const filters = useCanvas((state) => state.filters);
  const assetOpen = useCanvas((state) => state.assetOpen);
  const chatOpen = useCanvas((state) => state.chatOpen);
  // Read without a subscription, as only functions are taken here; the values on display are
  // subscribed to one by one above, so other changes of the store don't render the bar.
  const { setShowEdges, setShowWeak, setFilter, toggleAsset, toggleChat } = useCanvas.getState();
  // Null while no menu is open. Name and button are set together, so an open menu has its anchor
  // from the first render on.
  const [menu, setMenu] = useState<{ name: MenuName; anchor: Element } | null>(null);
  // Less than the number of types as soon as one is filtered out; that keeps the filter button
  // marked while its menu is closed.
  const shownTypes = NODE_TYPES.filter((type) => filters[type]).length;

  const close = () => setMenu(null);
  // Makes the click handler of an item that ends the menu. The filter's items do without it, so
  // that several types can be switched in one go.
  const after = (act: () => void) => () => {
    // Comes first, so that the menu closes even if the action throws.
    close();
    act();
  };
  // Spread onto a button, it announces the menu to assistive technology and opens it on a click.
  const opens = (name: MenuName) => ({
    "aria-haspopup": "menu" as const,
    "aria-expanded": menu?.name === name,
    // `currentTarget` is the button itself, where `target` could be the icon inside it.
    onClick: ({ currentTarget }: MouseEvent) => setMenu({ name, anchor: currentTarget }),
  });
  // All three menus are rendered all the time; the anchor is null for those that aren't open, and
  // at most one has an element.
  const frame = (name: MenuName) => ({
    anchor: menu?.name === name ? menu.anchor : null,
    side: "above" as const,
    align: "middle" as const,
    onClose: close,
  });

  return (
    <div className={styles.toolbar} role="toolbar" aria-label="画布工具栏">
      <div>
        <ToolButton
          className={styles.main}
          icon={<Plus />}
          label="新建节点"
          active={menu?.name === "new"}
          {...opens("new")}
        >
          <span>新建节点</span>
        </ToolButton>
        <ToolButton icon={<Maximize />} label="适应画布" onClick={fitView} />
        <ToolButton icon={<RotateCw />} label="重新布局（仅结构节点）" onClick={relayoutAndFit} />
      </div>
      <div>
        <ToolButton
          icon={showEdges ? <Link /> : <EyeOff />}
          label={showEdges ? "隐藏结构连线" : "显示结构连线"}
          active={showEdges}
          onClick={() => setShowEdges(!showEdges)}
        />
        <ToolButton
          icon={<Spline />}
          label={showWeak ? "隐藏角色弱连接" : "显示角色弱连接"}
          active={showWeak}
          onClick={() => setShowWeak(!showWeak)}
        />
        <ToolButton
          icon={<Funnel />}
          label={`节点过滤（${shownTypes}/${NODE_TYPES.length}）`}
          active={menu?.name === "filter" || shownTypes < NODE_TYPES.length}
          {...opens("filter")}
        />
      </div>
      <div>
        <ToolButton
          icon={<MessageSquare />}
          label="画布助手（AI 对话控制画布）"
          active={chatOpen}
          onClick={() => toggleChat()}
        />
        <ToolButton
          icon={<Download />}
          label="导出画布"
          active={menu?.name === "export"}
          {...opens("export")}
        />
        <ToolButton
          icon={<Package />}
          label="资产中心"
          active={assetOpen}
          onClick={() => toggleAsset()}
        />
      </div>

      <Menu {...frame("new")} label="新建自由节点">
        <MenuTitle>新建自由节点</MenuTitle>
        {NEW_NODE_ITEMS.map(({ type, label, hint }) => (
          <MenuItem
            key={type}
            className={styles.wide}
            icon={<NodeTypeTile type={type} />}
            onClick={after(() => createNodeAt(type))}
          >
            {label}
            <small>{hint}</small>
          </MenuItem>
        ))}
      </Menu>
      <Menu {...frame("filter")} label="显示节点类型">
        <MenuTitle>显示节点类型</MenuTitle>
        {NODE_TYPES.map((type) => (
          <MenuItem
            key={type}
            className={styles.type}
            icon={<i data-tone={NODE_TONE[type]} />}
            checked={filters[type]}
            onClick={() => setFilter(type)}
          >
            {CANVAS_TYPE_TEXT[type]}
          </MenuItem>
        ))}
      </Menu>
      <Menu {...frame("export")} label="导出画布">
        <MenuItem icon={<Image />} onClick={after(onExportPng)}>
          导出 PNG 图片
        </MenuItem>
        <MenuItem icon={<FileBraces />} onClick={after(onExportJson)}>
          导出 JSON 布局
        </MenuItem>
      </Menu>
    </div>
  );
}
