import { PenLine, Sparkles, X } from "lucide-react";
import { type ReactNode, useEffectEvent, useLayoutEffect } from "react";
import { useCanvas } from "../../../../canvas/useCanvas.ts";
import { useToast } from "../../../../stores/ui/ui.ts";
import { FieldWayBack } from "../../../../studio/FieldWayBack.tsx";
import { Button } from "../../../../widgets/Button.tsx";
import { PlainTextArea } from "../../../../widgets/TextField.tsx";
import { nodeSettingsTitle } from "../settings/nodeSettings.ts";
import type { ChosenPresets } from "./CanvasComposer.tsx";
import styles from "./PromptField.module.css";
import {
  afterWriting,
  dropText,
  EMPTY_BOX,
  followNode,
  joinPrompt,
  offeredText,
  type PromptBox,
  takeTextBack,
} from "./promptBox.ts";
import { typedBoxes, useBoxes } from "./typedBoxes.ts";
import type { MediaTarget } from "./useMediaTarget.ts";

/** The prompt to write into the selected node, with the presets chosen for it. */
export function PromptField({
  target,
  chosen: { style, promptStyle },
  onChoose,
}: {
  target: MediaTarget | null;
  chosen: ChosenPresets;
  onChoose: (change: Partial<ChosenPresets>) => void;
}) {
  const updateNodeData = useCanvas((state) => state.updateNodeData);
  const toast = useToast();
  const projectId = useCanvas((state) => state.projectId) ?? "";
  const box = useBoxes((boxes) => boxes[projectId]) ?? EMPTY_BOX;
  const setBox = (next: PromptBox) => useBoxes.setState({ [projectId]: next });

  const followTarget = useEffectEvent(() => target && setBox(followNode(box, target.content)));
  // Before the creator sees the node with another one's prompt.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another node is followed
  useLayoutEffect(() => void followTarget(), [target?.id]);

  function writePrompt({ id, title }: MediaTarget) {
    const prompt = joinPrompt(box.text, style, promptStyle);
    if (!prompt) {
      toast("请先输入提示词，例如「雨夜剑冢，白衣少女，电影感布光」");
      return;
    }
    updateNodeData(id, { content: prompt });
    setBox(afterWriting(box));
    toast(`提示词已写入「${title}」节点`, "success");
  }

  return (
    <div className={styles.field}>
      <PlainTextArea
        savedBy={typedBoxes}
        rows={2}
        aria-label="媒体生成提示词"
        placeholder="描述要生成的画面 / 镜头：主体、场景、光线、镜头语言…（写入提示词后，在节点下方的设置面板里生成）"
        value={box.text}
        onChange={(text) => setBox({ ...box, text })}
      />
      <div className={styles.foot}>
        {(style || promptStyle) && (
          <div className={styles.chosen}>
            {style && (
              <Pill clearLabel="清除风格" onClear={() => onChoose({ style: null })}>
                风格 · {style.name}
              </Pill>
            )}
            {promptStyle && (
              <Pill clearLabel="清除预设提示词" onClear={() => onChoose({ promptStyle: null })}>
                预设 · {promptStyle.name}
              </Pill>
            )}
            <small>写入提示词时自动拼接到末尾</small>
          </div>
        )}
        <FieldWayBack
          replaced={offeredText(box)}
          onTakeBack={() => setBox(takeTextBack(box))}
          onDismiss={() => setBox(dropText(box))}
        />
        {target ? (
          <>
            <p className={styles.hint}>
              <Sparkles aria-hidden />
              模型 / 比例 / 分辨率 / 时长已移到节点下方「{nodeSettingsTitle(target.type)}」面板
            </p>
            <Button
              size="sm"
              icon={<PenLine />}
              title="把提示词（含已选风格 / 预设）写入选中节点"
              onClick={() => writePrompt(target)}
            >
              写入提示词
            </Button>
          </>
        ) : (
          <p className={styles.hint}>
            选中图片 / 视频 / 音频 / 文本 / 脚本 / 分镜 / 资源节点后，节点下方会浮出类型专属设置面板
          </p>
        )}
      </div>
    </div>
  );
}

function Pill({
  clearLabel,
  onClear,
  children,
}: {
  clearLabel: string;
  onClear: () => void;
  children: ReactNode;
}) {
  return (
    <span className={styles.pill}>
      <span>{children}</span>
      <button type="button" title={clearLabel} aria-label={clearLabel} onClick={onClear}>
        <X aria-hidden />
      </button>
    </span>
  );
}
