/*
 * Joins the prompt with a model, ratio, resolution and length into one text and writes it back.
 * The text goes through onApplied when the caller gives it, else into the prompt box. Both buttons
 * share that write; the generating one then only shows a message about the setup and sends no
 * video request. The picks live in local state and start from fixed values.
 */
import { Clapperboard, PenLine } from "lucide-react";
import { useState } from "react";
import { ModelSelect } from "../../../pickers/ModelSelect.tsx";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormActions } from "../../../widgets/Form.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { ChipChoice } from "./ChipChoice.tsx";
import { PromptField, type PromptProps } from "./PromptField.tsx";
import styles from "./VideoGenPanel.module.css";
import type { VideoGenPanelProps } from "./VideoGenPanel.tsx";
import { DOUBAO_RATIOS, GATEWAY_DURATIONS, GATEWAY_RESOLUTIONS } from "./videoChoices.ts";
import { composeGatewayPrompt } from "./videoPrompt.ts";

/** Writes the gateway's parameters into the shot, or into the prompt without one. */
export function GatewayChannel({
  prompt,
  shot,
  onApplied,
  wayBack,
}: PromptProps & Pick<VideoGenPanelProps, "onApplied" | "wayBack">) {
  // Empty until a model is picked; the composed text then carries the words "视频模型未选" in its place,
  // so a missing model doesn't block the write.
  const [model, setModel] = useState("");
  const [ratio, setRatio] = useState<string>("16:9");
  const [resolution, setResolution] = useState<string>("1080p");
  const [durationSec, setDurationSec] = useState<number>(10);
  const toast = useToast();

  // Answers whether the text was written, which generateGateway needs to know before it goes on.
  async function applyGatewayParams(): Promise<boolean> {
    const visualPrompt = composeGatewayPrompt({
      prompt: prompt.text,
      shot,
      model: model || "视频模型未选",
      ratio,
      resolution,
      durationSec,
    });
    // The presence of onApplied decides, not that of a shot. The composed text replaces the whole
    // content of the box and remains there as typed text, so it isn't marked as sent.
    if (!onApplied) {
      prompt.change(visualPrompt);
      toast("已把视频参数写入提示词", "success");
      return true;
    }
    // The length goes along as a field of its own besides being part of the text: a pick of 10 is
    // passed as durationSec 10. When the answer is false, the prompt stays unmarked and no success
    // is announced.
    if (!(await onApplied({ visualPrompt, durationSec }))) return false;
    prompt.markSent();
    toast("已把视频参数写入镜头提示词", "success");
    return true;
  }

  async function generateGateway() {
    // A write that didn't succeed ends here, so the message about generating never follows it.
    if (!(await applyGatewayParams())) return;
    toast(
      `视频 API 生成接入后可用：请在「${PAGE_LABEL.settings} → 视频 API」配置视频 API 供应商与模型`,
    );
  }

  // The two actions differ only in what follows the write. The caller's wayBack stands right below
  // them, close to the buttons that change the shot.
  return (
    <Form>
      <Note>
        走砚羽网关的视频模型（价格随网关同步）。当前版本仅预留参数与提示词回写，生成接口接入后即可直接出片。
      </Note>
      <PromptField prompt={prompt} shot={shot} placeholder="镜头画面 / 运镜 / 风格" />
      <Field
        label="视频模型（网关）"
        hint={`未登录 / 未同步时为空，请到「${PAGE_LABEL.settings} → 视频 API」或「${PAGE_LABEL.profile}」绑定砚羽网关。`}
      >
        <ModelSelect
          capability="video"
          placeholder="选择视频模型"
          value={model}
          onChange={setModel}
        />
      </Field>
      <div className={styles.choices}>
        <ChipChoice label="比例" values={DOUBAO_RATIOS} value={ratio} onChange={setRatio} />
        <ChipChoice
          label="分辨率"
          values={GATEWAY_RESOLUTIONS}
          value={resolution}
          onChange={setResolution}
        />
        <ChipChoice
          label="时长"
          unit="s"
          values={GATEWAY_DURATIONS}
          value={durationSec}
          onChange={setDurationSec}
        />
      </div>
      <FormActions>
        <Button variant="primary" icon={<PenLine />} onClick={applyGatewayParams}>
          写入镜头提示词
        </Button>
        <Button icon={<Clapperboard />} onClick={generateGateway}>
          生成（网关）
        </Button>
      </FormActions>
      {wayBack}
      <Note>
        说明：当前模型走砚羽网关，需在「{PAGE_LABEL.settings} → 视频 API」配置视频 API
        供应商后生成；点击「生成（网关）」会把 模型 / 比例 / 分辨率 /
        时长写入镜头提示词，供后续接入直接复用。
      </Note>
    </Form>
  );
}
