import { canvasSaver } from "../../../canvas/canvasSaver.ts";
import { useCanvas } from "../../../canvas/useCanvas.ts";
import { useUi } from "../../../stores/ui/ui.ts";
import { nodeAt } from "./nodeAt.ts";
import { stagePointOf, takeFocus } from "./stagePoint.ts";
import { changeOverlay, useStage } from "./useStage.ts";

interface Gesture {
  move(event: PointerEvent): void;
  /** Not called when the gesture is given up. */
  release?(event: PointerEvent): void;
  end(): void;
}

/** Ends the gesture that is going on, without completing it. */
let giveUp: (() => void) | null = null;

export function giveUpGesture(): void {
  giveUp?.();
}

export function isInGesture(): boolean {
  return giveUp !== null;
}

/** At once, or when the gesture that is going on is over. Answers how to give it up. */
export function afterGesture(act: () => void): () => void {
  if (!isInGesture()) {
    act();
    return () => {};
  }
  const stop = useStage.subscribe(() => {
    if (isInGesture()) return;
    stop();
    // What ends the gesture has its own last changes to make.
    queueMicrotask(act);
  });
  return stop;
}

/** Follows the pointer until its button is let go, over the whole window. */
function follow({ move, release, end }: Gesture, endsOnBlur = false): void {
  giveUp?.();
  const resumeSaves = canvasSaver.pause();
  const listeners = new AbortController();
  const finish = () => {
    giveUp = null;
    listeners.abort();
    end();
    resumeSaves();
  };
  const options = { signal: listeners.signal };
  window.addEventListener("pointermove", move, options);
  window.addEventListener(
    "pointerup",
    (event) => {
      finish();
      release?.(event);
    },
    options,
  );
  window.addEventListener("pointercancel", finish, options);
  if (endsOnBlur) window.addEventListener("blur", finish, options);
  giveUp = finish;
}

/** What was moved is saved once it lies still. */
function saveSoon(): void {
  useCanvas.getState().setViewport({}, { delay: 300 });
}

export function startPan(event: PointerEvent): void {
  event.preventDefault();
  // Not to the card under the pointer: the Space that is let go there would select it.
  takeFocus(null);
  changeOverlay({ type: "close-menu" });
  useStage.setState({ isPanning: true });
  const { viewport, setViewport } = useCanvas.getState();
  let hasMoved = false;
  follow({
    move({ clientX, clientY }) {
      hasMoved = true;
      const x = viewport.x + clientX - event.clientX;
      const y = viewport.y + clientY - event.clientY;
      setViewport({ x, y }, { persist: false });
    },
    end() {
      useStage.setState({ isPanning: false });
      if (hasMoved) saveSoon();
    },
  });
}

/** Stage pixels. So near to its place a card of the project's has only been touched. */
const TOUCH = 4;

export function startNodeDrag(nodeId: string, event: PointerEvent): void {
  const { nodes, select, updateNodePosition } = useCanvas.getState();
  const node = nodes.find(({ id }) => id === nodeId);
  if (!node) return;
  event.preventDefault();
  takeFocus(event.target);
  select(nodeId);
  changeOverlay({ type: "node-click" });
  useStage.setState({ draggedId: nodeId });
  let distance: number | null = null;
  follow({
    move({ clientX, clientY }) {
      const [right, down] = [clientX - event.clientX, clientY - event.clientY];
      distance = Math.hypot(right, down);
      const { zoom } = useCanvas.getState().viewport;
      updateNodePosition(nodeId, node.x + right / zoom, node.y + down / zoom);
    },
    end() {
      useStage.setState({ draggedId: null });
      if (distance === null) return;
      if (distance < TOUCH && node.placed === false) {
        updateNodePosition(nodeId, node.x, node.y, false);
      }
      saveSoon();
    },
  });
}

/** Draws a link from the node's output to the card on which the pointer is let go. */
export function startLink(fromId: string, event: PointerEvent): void {
  event.preventDefault();
  takeFocus(event.target);
  useCanvas.getState().selectEdge(null);
  changeOverlay({ type: "close-menu" });
  const targetOf = (pointer: PointerEvent) => {
    const target = document.elementFromPoint(pointer.clientX, pointer.clientY);
    const nodeId = nodeAt(target, pointer);
    return nodeId === fromId ? null : nodeId;
  };
  const draw = (pointer: PointerEvent) =>
    useStage.setState({
      link: { fromId, to: stagePointOf(pointer), targetId: targetOf(pointer) },
    });
  draw(event);
  follow(
    {
      move: draw,
      release(pointer) {
        const targetId = targetOf(pointer);
        if (!targetId) return;
        const isLinked = useCanvas.getState().addEdge(fromId, targetId);
        const { toast } = useUi.getState();
        if (isLinked) toast("已建立引用关联", "success");
        else toast("连线已存在或不可连接", "info");
      },
      end: () => useStage.setState({ link: null }),
    },
    true,
  );
}
