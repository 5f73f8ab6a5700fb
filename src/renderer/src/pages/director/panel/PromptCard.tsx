import { WandSparkles } from "lucide-react";
import { useState } from "react";
import { ModelSelect } from "../../../pickers/ModelSelect.tsx";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { TextArea } from "../../../widgets/TextField.tsx";
import { promptText, typedPrompts, typePrompt, useUnsentPrompts } from "../promptBox.ts";
import { handleGenerate } from "../sceneActions.ts";
import { useDirector } from "../useDirector.ts";
import styles from "./PromptCard.module.css";

export function PromptCard() {
  const [model, setModel] = useState<string>();
  const hasKeyframe = useDirector((state) => state.selectedId !== null);
  const unsent = useUnsentPrompts();
  const text = useDirector((state) => promptText(state, unsent));
  return (
    <Card className={styles.card}>
      <header>
        <h4>生成方案</h4>
        <Badge soft>能力预留</Badge>
      </header>
      <ModelSelect size="sm" placeholder="选择文本模型" value={model} onChange={setModel} />
      <TextArea
        savedBy={typedPrompts}
        rows={4}
        aria-label="画面 / 运镜提示词"
        placeholder="描述想要的运镜与画面，例如：从门外缓慢推进，月光扫过人物侧脸，最后停在树影上…"
        value={text}
        disabled={!hasKeyframe}
        onChange={typePrompt}
      />
      <Button
        icon={<WandSparkles />}
        missing={!hasKeyframe && "请先选择一个关键帧"}
        onClick={() => handleGenerate(model)}
      >
        生成方案
      </Button>
      <p className={styles.note}>
        当前为能力预留：点击后把提示词写入选中关键帧的 <code>prompt</code>{" "}
        并保存导演台；接入运镜模型后可自动生成运动方案与视频节点。
      </p>
    </Card>
  );
}
