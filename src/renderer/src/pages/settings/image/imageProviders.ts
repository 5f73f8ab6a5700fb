import { GATEWAY_SECURE_URL } from "../../../../../shared/brand.ts";
import { IMAGE_ID_PREFIX } from "../../../../../shared/channels.ts";
import type { ProviderConfig } from "../../../../../shared/types/settings.ts";
import { withScheme } from "../../../text/withScheme.ts";
import { unfilled } from "../../../widgets/unfilled.ts";
import type { Missing } from "../../../widgets/useMissing.tsx";

/** Only the first can be saved: the program speaks no other. */
export const PROTOCOLS = [
  {
    id: "openai",
    label: "OpenAI 兼容",
    desc: "标准 /v1/images/generations · 砚羽网关与大多数中转服务都走这套协议（推荐）",
    savable: true,
  },
  {
    id: "stability",
    label: "Stability AI",
    desc: "原生 /v1/generation/* 协议，字段与 OpenAI 不兼容；请用兼容网关包一层后再接入",
    savable: false,
  },
  {
    id: "local-sd",
    label: "本地 SD / ComfyUI",
    desc: "本地 WebUI、ComfyUI 的接口各不相同（/sdapi/v1 或自定义工作流）；建议先挂到本地兼容网关",
    savable: false,
  },
  {
    id: "dashscope",
    label: "通义万相",
    desc: "DashScope 原生异步任务协议（提交 + 轮询）；暂不支持直接保存",
    savable: false,
  },
] as const;

export type ProtocolId = (typeof PROTOCOLS)[number]["id"];

export const MODEL_SUGGESTIONS = [
  "gpt-image-2",
  "gpt-image-1",
  "flux-schnell",
  "flux-pro",
  "seedream-4",
  "cogview-4",
  "wanx2.1-t2i",
];

export const BASE_URL_SUGGESTIONS = [
  { label: "砚羽网关（推荐）", value: `${GATEWAY_SECURE_URL}/v1` },
  { label: "OpenAI 官方", value: "https://api.openai.com/v1" },
  { label: "硅基流动", value: "https://api.siliconflow.cn/v1" },
  { label: "本地兼容网关", value: "http://127.0.0.1:8080/v1" },
];

/** One more than the highest number in use; gaps stay. */
export function nextImageId(providers: readonly Pick<ProviderConfig, "id">[]): string {
  const numbers = providers.map(({ id }) =>
    Number(new RegExp(`^${IMAGE_ID_PREFIX}([0-9]+)$`).exec(id)?.[1] ?? 0),
  );
  return `${IMAGE_ID_PREFIX}${Math.max(0, ...numbers) + 1}`;
}

/** What the form edits. Every text is as typed. */
export interface ImageForm {
  /** Null for a new provider. */
  editingId: string | null;
  protocol: ProtocolId;
  name: string;
  address: string;
  apiKey: string;
  model: string;
  note: string;
  enabled: boolean;
}

export const NEW_IMAGE_FORM: ImageForm = {
  ...{ editingId: null, protocol: "openai", name: "", address: "", apiKey: "" },
  ...{ model: "", note: "", enabled: true },
};

export function imageFormOf(provider: ProviderConfig): ImageForm {
  const { id, label, baseUrl, apiKey, models, enabled } = provider;
  return {
    ...{ editingId: id, protocol: "openai", name: label, address: baseUrl, apiKey },
    ...{ model: models[0] ?? "", note: "", enabled },
  };
}

/** What keeps the provider from being saved. Its key may follow later. */
export function missingIn({ protocol, name, address, model }: ImageForm): Missing {
  const { savable } = PROTOCOLS.find(({ id }) => id === protocol) ?? {};
  return (
    (!savable && "接口协议选「OpenAI 兼容」才能保存") ||
    unfilled({ 供应商名称: name, "API 地址": address, 模型名: model })
  );
}

/** The provider as the form describes it; until it has a name it is tested under another. */
export function draftOf(form: ImageForm): ProviderConfig {
  const model = form.model.trim();
  return {
    id: form.editingId ?? `${IMAGE_ID_PREFIX}preview`,
    label: form.name.trim() || "生图通道",
    baseUrl: withScheme(form.address).replace(/\/+$/, ""),
    apiKey: form.apiKey.trim(),
    models: model ? [model] : [],
    enabled: form.enabled,
    isCustom: true,
  };
}
