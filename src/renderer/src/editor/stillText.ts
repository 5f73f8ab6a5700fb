import type { EditorView } from "@codemirror/view";

/**
 * Lines that come and go above the text don't move it from under whoever writes, until the function
 * returned is called. `margin` stays free above the caret.
 */
export function keepTextStill(view: EditorView, margin: number): () => void {
  const { scrollDOM } = view;
  const topNow = () => scrollDOM.getBoundingClientRect().top;
  let top = topNow();
  const observer = new ResizeObserver(() => {
    const moved = topNow() - top;
    top += moved;
    if (moved === 0 || !view.hasFocus) return;
    const caret = view.coordsAtPos(view.state.selection.main.head);
    const room = caret ? Math.max(0, caret.top - top - margin) : moved;
    scrollDOM.scrollTop += Math.min(moved, room);
  });
  observer.observe(scrollDOM);
  return () => observer.disconnect();
}
