/*
 * Sends the shared prompt to Doubao as a video request, with the parameters picked here. Those
 * picks are kept apart from the stored configuration, and doubaoParameters joins the two on each
 * render into the values that the controls show and the request carries. A generation passes its
 * checks first, then generateVideo; only when that answers yes is the prompt marked as sent and
 * the parameters saved as defaults. The mode takes another way: it belongs to the setup and is
 * switched there, not among the local picks.
 */
import { Clapperboard, ExternalLink, Image } from "lucide-react";
import { useState } from "react";
import type { DoubaoAccount, DoubaoMode } from "../../../../../shared/types/doubao.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { withoutParameters } from "../../../../../shared/videoParameters.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { DOUBAO_MODEL_PRESETS } from "../../../stores/doubao/modelPresets.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormActions, FormRow } from "../../../widgets/Form.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Select, type SelectOption } from "../../../widgets/Select.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { ChipChoice } from "./ChipChoice.tsx";
import { type DoubaoChoices, doubaoParameters } from "./doubaoChoices.ts";
import { PromptField, type PromptProps } from "./PromptField.tsx";
import { useDoubaoSetup } from "./useDoubaoSetup.ts";
import styles from "./VideoGenPanel.module.css";
import { VideoTaskList } from "./VideoTaskList.tsx";
import { CUSTOM_MODEL, DOUBAO_DURATIONS, DOUBAO_RATIOS } from "./videoChoices.ts";
import { generateVideo, openDoubaoPage, useGenerating } from "./videoTasks.ts";

const MODES: readonly SelectOption<DoubaoMode>[] = [
  { value: "web-handoff", label: "网页接管（web-handoff）" },
  { value: "cookie-api", label: "本地桥接（cookie-api）" },
];

/**
 * The entry for a custom model comes after the presets; choosing it makes the field for a name
 * appear.
 */
const MODELS: readonly SelectOption<string>[] = [
  ...DOUBAO_MODEL_PRESETS.map((value) => ({ value, label: value })),
  { value: CUSTOM_MODEL, label: "自定义模型…" },
];

/**
 * A disabled account stays in the list but can't be picked. With the name "A", enabled false and
 * an empty cookieMasked, the label reads "A（已停用） · 缺少 Cookie".
 */
const accountOption = ({ id, name, enabled, cookieMasked }: DoubaoAccount) => ({
  value: id,
  label: `${name}${enabled ? "" : "（已停用）"} · ${cookieMasked || "缺少 Cookie"}`,
  disabled: !enabled,
});

/** Hands the prompt to the Doubao page, or to the creator's own bridge. */
export function DoubaoChannel({ project, prompt, shot }: PromptProps & { project: Project }) {
  const setup = useDoubaoSetup();
  const { mode, status, accounts } = setup;
  // Holds only what was picked since this component was mounted. It starts empty, so the
  // configuration can still arrive or change without being hidden by copied values.
  const [chosen, setChosen] = useState<DoubaoChoices>({});
  const isGenerating = useGenerating((state) => state.isGenerating);
  const toast = useToast();
  // Merges into the latest state, so one pick keeps the others: a ratio and then a length of 10
  // leaves both in place. Passing a function also keeps two picks in one render from overwriting
  // each other.
  const choose = (choices: DoubaoChoices) => setChosen((now) => ({ ...now, ...choices }));

  const { choice, customModel, model, ratio, durationSec } = doubaoParameters(chosen, setup.config);
  // An explicit choice of the default rotation is the empty string, and ?? keeps it; with || the
  // select would jump back to the first enabled account. Before any choice that first enabled
  // account is shown, or the empty value when there is none.
  const accountId = chosen.accountId ?? accounts.find(({ enabled }) => enabled)?.id ?? "";

  // Without a shot the gateway's channel writes its parameters into the box.
  const text = withoutParameters(prompt.text.trim());

  // The prompt is checked after trimming and after its parameters are taken out, so what counts as
  // empty is the text that would be sent, not the raw content of the box.
  async function generateDoubao() {
    if (!text) return toast("先写一句视频提示词（或选择带提示词的镜头）", "error");
    // The parameters come from doubaoParameters, so an empty model stops the request here, before
    // anything is sent or saved.
    if (!model) return toast("请填写自定义模型名", "error");
    const parameters = { model, ratio, durationSec };
    // Without a linked shot nodeId is undefined, and the request belongs to the project alone.
    const request = { ...parameters, prompt: text, projectId: project.id, nodeId: shot?.id };
    // On a negative answer the prompt stays unmarked and the stored defaults stay as they were.
    if (!(await generateVideo(request))) return;
    // Comes before the defaults are saved, so the mark neither waits for that write nor depends on
    // its success.
    prompt.markSent();
    // Takes the parameters without the prompt and the ids, which belong to this one request.
    await setup.saveDefaults(parameters);
  }

  // The model select follows choice rather than model, so the custom entry stays selected while
  // its name is being typed. A status that isn't there yet reads as an unconfigured bridge and 0
  // enabled accounts. The button that opens the page passes the stripped text directly, without
  // the checks of generateDoubao.
  return (
    <Form>
      <PromptField
        prompt={prompt}
        shot={shot}
        placeholder="画面描述 / 镜头运动 / 风格；选中镜头会自动带入其画面提示词与台词"
        hint="选中镜头后自动带入 visualPrompt 与台词，可继续补充。"
      />
      <div className={styles.choices}>
        <ChipChoice
          label="比例"
          values={DOUBAO_RATIOS}
          value={ratio}
          onChange={(next) => choose({ ratio: next })}
        />
        <ChipChoice
          label="时长"
          unit="s"
          values={DOUBAO_DURATIONS}
          value={durationSec}
          onChange={(next) => choose({ durationSec: next })}
        />
      </div>
      <FormRow>
        <Field label="模型">
          <Select value={choice} options={MODELS} onChange={(next) => choose({ model: next })} />
        </Field>
        {choice === CUSTOM_MODEL && (
          <Field label="自定义模型名">
            <TextField
              placeholder="如 Seedance 2.0 Lite / 豆包视频模型 ID"
              value={customModel}
              onChange={(next) => choose({ customModel: next })}
            />
          </Field>
        )}
        <Field
          label="生成模式"
          hint={
            mode === "web-handoff"
              ? "打开豆包网页并复制提示词，手动生成后回来「回填视频链接」。无需账号，最稳定。"
              : `走本机桥接服务（POST /v1/videos/generations）自动取回视频。桥接地址：${
                  status?.bridgeConfigured ? "已配置" : "未配置（将回退网页接管）"
                }。`
          }
        >
          <Select value={mode} options={MODES} onChange={setup.switchMode} />
        </Field>
      </FormRow>
      <Field
        label="豆包账号"
        hint={
          accounts.length === 0 &&
          `还没有豆包账号：网页接管模式无需账号；本地桥接请在「${PAGE_LABEL.settings} → 豆包生成」配置桥接地址并添加 Cookie。`
        }
        aside={
          accounts.length > 0 && (
            <Button size="sm" variant="quiet" onClick={() => setup.testAccount(accountId)}>
              测试选中账号
            </Button>
          )
        }
      >
        <Select
          value={accountId}
          options={[
            { value: "", label: `默认轮询（${status?.enabledAccounts ?? 0} 个启用）` },
            ...accounts.map(accountOption),
          ]}
          onChange={(next) => choose({ accountId: next })}
        />
      </Field>
      <Note icon={<Image aria-hidden />}>
        参考图：可选（占位）。接入素材库 /
        画布图片节点后可上传首帧参考图，用于锁定人物与场景一致性。
      </Note>
      <FormActions>
        <Button
          variant="primary"
          icon={<Clapperboard />}
          busy={isGenerating}
          busyText="生成中…"
          onClick={generateDoubao}
        >
          生成（豆包免费）
        </Button>
        <Button icon={<ExternalLink />} onClick={() => openDoubaoPage(text)}>
          打开豆包网页
        </Button>
      </FormActions>
      <VideoTaskList project={project} />
    </Form>
  );
}
