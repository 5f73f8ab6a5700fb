import { Bot, SendHorizontal, Sparkles } from "lucide-react";
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from "react";
import { useStore } from "zustand";
import { useCanvas } from "../../../../canvas/useCanvas.ts";
import { ConnectChannel } from "../../../../pickers/ConnectChannel.tsx";
import { ModelSelect } from "../../../../pickers/ModelSelect.tsx";
import { useOfferedModel } from "../../../../pickers/useOfferedModel.ts";
import { StillAwaited } from "../../../../studio/StillAwaited.tsx";
import { Button } from "../../../../widgets/Button.tsx";
import { Field } from "../../../../widgets/Field.tsx";
import { Spinner } from "../../../../widgets/Spinner.tsx";
import { TextArea } from "../../../../widgets/TextField.tsx";
import { PanelHead } from "../PanelHead.tsx";
import { chatAbout, typedInputs } from "./assistantChat.ts";
import styles from "./CanvasChatPanel.module.css";
import { ChatTurn } from "./ChatTurn.tsx";

const EXAMPLES = [
  "新建 6 个分镜节点，按场分组",
  "把角色卡移到左侧",
  "生成一个脚本节点：第1集开场，写30秒反转剧情",
];

interface CanvasChatPanelProps {
  projectId: string;
  onClose: () => void;
  /** Brings a node to the middle of the stage. */
  onFocusNode?: (nodeId: string) => void;
}

/** The creator says what to change on the canvas. Another project begins another conversation. */
export function CanvasChatPanel(props: CanvasChatPanelProps) {
  return <Panel key={props.projectId} {...props} />;
}

function Panel({ projectId, onClose, onFocusNode }: CanvasChatPanelProps) {
  const chat = chatAbout(projectId);
  const { turns, input, request, cancelled, setInput, send, cancel, undo } = useStore(chat);
  const model = useOfferedModel(useCanvas((state) => state.chatModel));
  const setChatModel = useCanvas((state) => state.setChatModel);
  const list = useRef<HTMLDivElement>(null);
  const textBox = useRef<HTMLTextAreaElement>(null);
  const isBusy = request !== null;

  useEffect(() => textBox.current?.focus({ preventScroll: true }), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: they are what moves the end
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = list.current.scrollHeight;
  }, [turns, isBusy]);

  /** For buttons that vanish as they are pressed: the focus would fall to the stage. */
  function thenType(press: () => unknown) {
    void press();
    textBox.current?.focus({ preventScroll: true });
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void send(input, onFocusNode);
  }

  return (
    <aside className={styles.panel} aria-label="画布助手">
      <PanelHead
        icon={<Bot className={styles.bot} size={20} aria-hidden />}
        title="画布助手"
        note="用自然语言增删改节点 / 移动 / 连线"
        closeLabel="关闭画布助手"
        onClose={onClose}
      />
      <div className={styles.model}>
        <Field label="对话模型">
          <ModelSelect
            size="sm"
            side="below"
            placeholder="选择文本模型"
            value={model}
            onChange={setChatModel}
          />
        </Field>
      </div>

      <div ref={list} className={styles.turns} role="log" aria-label="对话">
        {turns.length === 0 && (
          <div className={styles.welcome}>
            <Sparkles size={22} aria-hidden />
            <h3>让 AI 直接动手改画布</h3>
            <p>
              描述你想怎么调整，助手会调用画布工具新建 / 移动 / 连线节点；每轮操作都可以一键撤销。
            </p>
            {EXAMPLES.map((prompt) => (
              <button
                key={prompt}
                type="button"
                title={prompt}
                onClick={() => thenType(() => send(prompt, onFocusNode))}
              >
                {prompt}
              </button>
            ))}
          </div>
        )}
        {turns.map((turn) => (
          <ChatTurn key={turn.id} turn={turn} onUndo={() => thenType(() => undo(turn.id))} />
        ))}
        {isBusy && (
          <div className={styles.busy} role="status">
            <Spinner />
            <span>正在理解指令并调用画布工具…</span>
            <Button variant="quiet" size="sm" onClick={() => thenType(cancel)}>
              取消
            </Button>
          </div>
        )}
        {isBusy && <StillAwaited className={styles.hint} />}
        {cancelled && !isBusy && <p className={styles.hint}>已取消本次请求（不会修改画布）。</p>}
      </div>

      <ConnectChannel className={styles.connect} />
      <footer className={styles.foot}>
        {/* Not disabled while busy: the focus would fall to the stage, and its keys with it. */}
        <TextArea
          savedBy={typedInputs}
          ref={textBox}
          rows={2}
          aria-label="画布助手输入框"
          placeholder="例如：新建 6 个分镜节点，按场分组"
          readOnly={isBusy}
          aria-disabled={isBusy}
          value={input}
          onChange={setInput}
          onKeyDown={onKeyDown}
        />
        <div>
          <small>Enter 发送 · Shift+Enter 换行</small>
          <Button
            variant="primary"
            size="sm"
            title="发送"
            icon={<SendHorizontal />}
            disabled={isBusy}
            missing={!input.trim() && "还没有输入内容"}
            onClick={() => void send(input, onFocusNode)}
          >
            发送
          </Button>
        </div>
      </footer>
    </aside>
  );
}
