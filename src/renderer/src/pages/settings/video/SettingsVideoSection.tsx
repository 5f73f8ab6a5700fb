import { Check, Info, PlugZap, Star } from "lucide-react";
import { useState } from "react";
import { BRAND, GATEWAY_KEY_PREFIX, GATEWAY_SECURE_URL } from "../../../../../shared/brand.ts";
import { lacksKey } from "../../../../../shared/channels.ts";
import type { TestProviderResult } from "../../../../../shared/types/settings.ts";
import { PAGE_LABEL } from "../../../shell/pageLabels.ts";
import { useToast } from "../../../stores/ui/ui.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { Field } from "../../../widgets/Field.tsx";
import { Form, FormActions, FormRow } from "../../../widgets/Form.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { Notice } from "../../../widgets/Notice.tsx";
import { PasswordInput } from "../../../widgets/PasswordInput.tsx";
import { ResultLine } from "../../../widgets/ResultLine.tsx";
import { Section } from "../../../widgets/Section.tsx";
import { Select } from "../../../widgets/Select.tsx";
import { SideColumn } from "../../../widgets/SideColumn.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { Tile } from "../../../widgets/Tile.tsx";
import { TitledCard } from "../../../widgets/TitledCard.tsx";
import { ChipRow } from "../ChipRow.tsx";
import { testChannel, testResultText } from "../testChannel.ts";
import { VIDEO_DURATIONS, VIDEO_RATIOS, withStored } from "../videoOptions.ts";
import styles from "./SettingsVideoSection.module.css";
import {
  loadVideoApiConfig,
  STORAGE_KEY,
  saveVideoApiConfig,
  testChannelOf,
  VIDEO_API_DEFAULT,
  VIDEO_MODEL_SUGGESTIONS,
  VIDEO_RESOLUTIONS,
  type VideoApiConfig,
} from "./videoApiConfig.ts";

const CHANNELS = [
  {
    id: "gateway",
    label: "砚羽网关",
    badge: "推荐",
    tone: "gold",
    desc: "网关视频模型（MiniMax / Seedance / Sora / Kling…），登录后按量计费",
  },
  {
    id: "doubao",
    label: "豆包免费通道",
    badge: "免费",
    tone: "neutral",
    desc: "网页接管 / Cookie 桥接两种模式，需在「豆包生成」分页配置账号",
  },
] as const;

export function SettingsVideoSection({ onOpenDoubao }: { onOpenDoubao: () => void }) {
  const toast = useToast();
  const [config, setConfig] = useState(loadVideoApiConfig);
  const [isChanged, setIsChanged] = useState(false);
  const [testing, setTesting] = useState(false);
  const [result, setResult] = useState<TestProviderResult | null>(null);

  function change(fields: Partial<VideoApiConfig>) {
    setConfig((now) => ({ ...now, ...fields }));
    setIsChanged(true);
  }

  function save() {
    if (!saveVideoApiConfig(config)) {
      toast("保存失败", "error");
      return;
    }
    setIsChanged(false);
    toast("视频 API 配置已保存到本机", "success");
  }

  function clear() {
    setConfig(VIDEO_API_DEFAULT);
    setResult(null);
    const isCleared = saveVideoApiConfig(VIDEO_API_DEFAULT);
    setIsChanged(!isCleared);
    if (isCleared) toast("已清空本机视频 API 配置", "success");
    else toast("保存失败", "error");
  }

  async function test() {
    const channel = testChannelOf(config);
    if (!channel.baseUrl || lacksKey(channel)) {
      toast("请先填写 API 地址与 API Key", "info");
      return;
    }
    setTesting(true);
    setResult(null);
    const answer = await testChannel(channel);
    setResult(answer);
    toast(answer.message, answer.ok ? "success" : "error");
    setTesting(false);
  }

  return (
    <SideColumn
      side={
        <>
          <TitledCard
            icon={<Star aria-hidden />}
            title="默认视频通道"
            desc="豆包免费通道为可选补充，不改变网关默认"
          >
            <div className={styles.channels}>
              {CHANNELS.map(({ id, label, badge, tone, desc }) => (
                <Tile
                  key={id}
                  label={
                    <span className={styles.name}>
                      {label}
                      <Badge soft tone={tone}>
                        {badge}
                      </Badge>
                    </span>
                  }
                  desc={desc}
                  pressed={config.preferred === id}
                  onClick={() => change({ preferred: id })}
                />
              ))}
            </div>
          </TitledCard>
          <TitledCard
            title="视频 API 生成接入后生效"
            aside={<Badge soft>待接入</Badge>}
            desc={`v${BRAND.version} 先完成配置与测试；「${PAGE_LABEL.comic} → 生成视频」面板接入本配置后，即可选用这里的模型、比例、分辨率与时长默认值。`}
          >
            <Button onClick={onOpenDoubao}>豆包免费通道</Button>
          </TitledCard>
        </>
      }
    >
      <Section
        title="视频 API"
        aside={<Badge soft>仅本机</Badge>}
        desc="视频生成供应商 · 默认比例 / 分辨率 / 时长 · 配置仅保存在本机"
      >
        <Notice icon={<Info aria-hidden />} tone="primary" title="现在只通过豆包免费通道出片">
          这里的配置还不会被调用；接入后默认走砚羽网关，自建视频 API 作为补充。
        </Notice>
      </Section>
      <TitledCard
        title="视频供应商配置"
        aside={
          isChanged && (
            <Badge soft tone="warning">
              未保存
            </Badge>
          )
        }
        desc="OpenAI 兼容视频端点（如中转的 MiniMax H3 / 网关视频模型）。配置仅存本机 localStorage，不会同步到账号，也不会写入 AI 对话渠道列表。"
      >
        <Form>
          <FormRow>
            <Field label="供应商名称">
              <TextField
                aria-label="视频供应商名称"
                placeholder="如：网关视频 / MiniMax 中转"
                value={config.label}
                onChange={(label) => change({ label })}
              />
            </Field>
            <Field label="API 地址">
              <TextField
                code
                aria-label="视频 API 地址"
                placeholder={`${GATEWAY_SECURE_URL}/v1`}
                value={config.baseUrl}
                onChange={(baseUrl) => change({ baseUrl })}
              />
            </Field>
          </FormRow>
          <Field
            label="API Key"
            hint={`不写入本机，只保留到退出砚羽；砚羽网关密钥请到「${PAGE_LABEL.account}」页绑定`}
          >
            <PasswordInput
              placeholder={`${GATEWAY_KEY_PREFIX}…`}
              value={config.apiKey}
              onChange={(apiKey) => change({ apiKey })}
            />
          </Field>
          <Field label="默认模型">
            <TextField
              code
              aria-label="默认视频模型"
              placeholder="MiniMax H3"
              suggestions={VIDEO_MODEL_SUGGESTIONS}
              value={config.model}
              onChange={(model) => change({ model })}
            />
            <ChipRow
              chips={VIDEO_MODEL_SUGGESTIONS.slice(0, 4).map((value) => ({ label: value, value }))}
              value={config.model}
              onPick={(model) => change({ model })}
            />
          </Field>
          <FormRow>
            <Field label="默认比例">
              <Select
                aria-label="默认视频比例"
                value={config.ratio}
                options={withStored(VIDEO_RATIOS, config.ratio)}
                onChange={(ratio) => change({ ratio })}
              />
            </Field>
            <Field label="默认分辨率">
              <Select
                aria-label="默认视频分辨率"
                value={config.resolution}
                options={withStored(VIDEO_RESOLUTIONS, config.resolution)}
                onChange={(resolution) => change({ resolution })}
              />
            </Field>
            <Field label="默认时长">
              <Select
                aria-label="默认视频时长"
                value={String(config.durationSec)}
                options={withStored(VIDEO_DURATIONS, String(config.durationSec))}
                onChange={(seconds) => change({ durationSec: Number(seconds) })}
              />
            </Field>
          </FormRow>
          {result && (
            <ResultLine ok={result.ok} hint={result.advice}>
              {testResultText({ ...result, modelSample: undefined })}
            </ResultLine>
          )}
          <FormActions
            end={
              <>
                <Button onClick={clear}>清空配置</Button>
                <Button variant="primary" icon={<Check />} onClick={save}>
                  保存到本机
                </Button>
              </>
            }
          >
            <Button
              icon={<PlugZap />}
              busy={testing}
              busyText="测试中…"
              onClick={() => void test()}
            >
              测试连通性
            </Button>
          </FormActions>
        </Form>
      </TitledCard>
      <Note>
        {`视频 API 配置只写到本机浏览器存储（localStorage 键 ${STORAGE_KEY}）；换机器或重装系统需要重新填写。如需长期保存，请使用「数据管理」中的整目录备份说明。`}
      </Note>
    </SideColumn>
  );
}
