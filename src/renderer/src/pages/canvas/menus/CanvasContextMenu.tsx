import {
  ChevronDown,
  ChevronUp,
  Copy,
  Crosshair,
  ExternalLink,
  Pencil,
  ScanLine,
  Sparkles,
  Trash2,
  WandSparkles,
} from "lucide-react";
import { CANVAS_TYPE_TEXT } from "../../../../../shared/canvas/nodeTypes.ts";
import { isMediaNodeType } from "../../../canvas/mediaNodes.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { go } from "../../../shell/router.ts";
import { copyAndTell } from "../../../stores/ui/copyAndTell.ts";
import { MenuItem, MenuSeparator, MenuTitle } from "../../../widgets/Menu.tsx";
import { deleteNode, generateChapter, generateNodePlaceholder } from "../stage/nodeActions.ts";
import type { CanvasOverlayState } from "../stage/overlay.ts";
import { openDetail } from "../stage/press.ts";
import { focusNode } from "../stage/viewActions.ts";
import { closeMenu, PointMenu } from "./PointMenu.tsx";

/** What can be done with one node. It goes when the node does. */
export function CanvasContextMenu({
  projectId,
  menu: { nodeId, ...place },
}: {
  projectId: string;
  menu: NonNullable<CanvasOverlayState["nodeMenu"]>;
}) {
  const view = useCanvas(({ views }) => views.find(({ id }) => id === nodeId));
  if (!view) return null;
  const { type, title, prompt, collapsed } = view;
  const name = `${CANVAS_TYPE_TEXT[type]} · ${title}`;
  const isFree = "free" in view;
  const after = (act: () => void) => () => {
    closeMenu();
    act();
  };
  return (
    <PointMenu {...place} label={name}>
      <MenuTitle>{name}</MenuTitle>
      <MenuItem icon={<Crosshair />} onClick={after(() => focusNode(nodeId))}>
        聚焦该节点
      </MenuItem>
      {isFree && (
        <MenuItem icon={<Pencil />} onClick={() => openDetail(nodeId)}>
          编辑节点内容
        </MenuItem>
      )}
      <MenuItem icon={<Copy />} onClick={after(() => copyAndTell(title, "标题已复制"))}>
        复制标题
      </MenuItem>
      {prompt && (
        <MenuItem icon={<ScanLine />} onClick={after(() => copyAndTell(prompt, "提示词已复制"))}>
          复制生图提示词
        </MenuItem>
      )}
      <MenuItem
        icon={collapsed ? <ChevronDown /> : <ChevronUp />}
        onClick={after(() => useCanvas.getState().toggleCollapsed(nodeId))}
      >
        {collapsed ? "展开节点" : "折叠节点"}
      </MenuItem>
      {isMediaNodeType(type) && (
        <MenuItem icon={<WandSparkles />} onClick={after(() => generateNodePlaceholder(nodeId))}>
          生成（占位）
        </MenuItem>
      )}
      <MenuSeparator />
      {isFree ? (
        <MenuItem danger icon={<Trash2 />} onClick={() => deleteNode(nodeId)}>
          删除节点
        </MenuItem>
      ) : (
        <MenuItem
          icon={<ExternalLink />}
          onClick={after(() =>
            go.workbench(projectId, "chapterId" in view ? view.chapterId : undefined),
          )}
        >
          在工坊中查看
        </MenuItem>
      )}
      {view.type === "chapter" && (
        <MenuItem icon={<Sparkles />} onClick={after(() => generateChapter(projectId, view))}>
          在本章生成正文
        </MenuItem>
      )}
    </PointMenu>
  );
}
