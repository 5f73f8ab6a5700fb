import { GATEWAY_SECURE_URL } from "../../../shared/brand.ts";
import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import type { ProviderPreset } from "../../../shared/types/settings.ts";

/** The built-in model channels. All speak the OpenAI-compatible chat-completions protocol. */
export const PROVIDER_PRESETS: readonly ProviderPreset[] = [
  {
    id: GATEWAY_CHANNEL_ID,
    label: "砚羽网关（默认）",
    baseUrl: `${GATEWAY_SECURE_URL}/v1`,
    docsUrl: `${GATEWAY_SECURE_URL}/console`,
    models: ["deepseek-chat", "gpt-4o-mini", "gemini-2.5-flash", "claude-sonnet-4-5"],
    note: "内置账号体系：登录砚羽网关后可在「账号」页查看余额、充值、管理密钥；绑定密钥后自动同步网关模型列表",
    isDefault: true,
    isGateway: true,
  },
  {
    id: "deepseek",
    label: "DeepSeek 官方 API",
    baseUrl: "https://api.deepseek.com/v1",
    docsUrl: "https://platform.deepseek.com/api_keys",
    models: ["deepseek-chat", "deepseek-reasoner"],
  },
  {
    id: "moonshot",
    label: "Kimi（月之暗面）",
    baseUrl: "https://api.moonshot.cn/v1",
    docsUrl: "https://platform.moonshot.cn/console/api-keys",
    models: ["moonshot-v1-128k", "moonshot-v1-32k", "kimi-k2-0711-preview"],
  },
  {
    id: "zhipu",
    label: "智谱 GLM",
    baseUrl: "https://open.bigmodel.cn/api/paas/v4",
    docsUrl: "https://open.bigmodel.cn/usercenter/apikeys",
    models: ["glm-4.7", "glm-4.7-flash", "glm-4.6"],
  },
  {
    id: "doubao",
    label: "火山方舟（豆包）",
    baseUrl: "https://ark.cn-beijing.volces.com/api/v3",
    docsUrl: "https://console.volcengine.com/ark",
    models: ["doubao-seed-1-6", "doubao-pro-32k"],
    note: "模型名需填写方舟控制台里的接入点（Endpoint ID）或模型 ID",
  },
  {
    id: "qwen",
    label: "阿里云百炼（通义千问）",
    baseUrl: "https://dashscope.aliyuncs.com/compatible-mode/v1",
    docsUrl: "https://bailian.console.aliyun.com/",
    models: ["qwen3-max", "qwen-plus", "qwen-turbo", "qwen3-32b"],
  },
  {
    id: "minimax",
    label: "MiniMax",
    baseUrl: "https://api.minimaxi.com/v1",
    docsUrl: "https://platform.minimaxi.com/",
    models: ["MiniMax-M2", "abab6.5s-chat"],
  },
  {
    id: "openai",
    label: "OpenAI",
    baseUrl: "https://api.openai.com/v1",
    docsUrl: "https://platform.openai.com/api-keys",
    models: ["gpt-4o", "gpt-4o-mini", "o4-mini"],
  },
  {
    id: "siliconflow",
    label: "硅基流动 SiliconFlow",
    baseUrl: "https://api.siliconflow.cn/v1",
    docsUrl: "https://cloud.siliconflow.cn/account/ak",
    models: ["deepseek-ai/DeepSeek-V3.2", "Qwen/Qwen3-32B", "moonshotai/Kimi-K2-Instruct"],
  },
  {
    id: "gemini_openai",
    label: "Gemini（OpenAI 兼容）",
    baseUrl: "https://generativelanguage.googleapis.com/v1beta/openai",
    docsUrl: "https://aistudio.google.com/apikey",
    models: ["gemini-2.5-flash", "gemini-2.5-pro"],
  },
];
