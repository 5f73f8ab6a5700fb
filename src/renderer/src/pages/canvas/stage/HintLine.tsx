import { FIT_SHORTCUT } from "../../../browser/platform.ts";
import styles from "./HintLine.module.css";

/** What pointer and keys do. */
export function HintLine() {
  return (
    <p className={styles.hint}>
      <kbd>左键空白拖拽</kbd> 平移 · 滚轮缩放 · 单击选中 · <kbd>双击节点</kbd> 详情 ·{" "}
      <kbd>拖拽右侧端口</kbd> 连线 · <kbd>{FIT_SHORTCUT}</kbd> 适应画布 · <kbd>Delete</kbd> 删除关联
      · <kbd>Esc</kbd> 关闭
    </p>
  );
}
