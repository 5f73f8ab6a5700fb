import type {
  DoubaoAccount,
  DoubaoConfig,
  DoubaoMode,
} from "../../../../../shared/types/doubao.ts";
import { withScheme } from "../../../text/withScheme.ts";
import type { Tone } from "../../../widgets/tone.ts";

export const BRIDGE_PROJECTS = [
  {
    name: "astrbot_plugin_doubao_free",
    url: "https://github.com/search?q=astrbot_plugin_doubao_free&type=repositories",
    desc: "：AstrBot 插件的豆包免费通道实现",
  },
  {
    name: "quota-flow",
    url: "https://github.com/search?q=quota-flow&type=repositories",
    desc: "：把多家厂商每日免费额度聚合成一个池子调度",
  },
] as const;

export const MODES: readonly {
  id: DoubaoMode;
  label: string;
  badge: string;
  tone: Tone;
  desc: string;
  detail: string;
}[] = [
  {
    id: "web-handoff",
    label: "网页接管",
    badge: "推荐 · 零自动化",
    tone: "gold",
    desc: "桌面端打开豆包网页并复制提示词，你手动生成后把视频链接回填任务。",
    detail: "不需要任何桥接服务，也不接触 Cookie 自动化；出片速度取决于豆包网页排队。",
  },
  {
    id: "cookie-api",
    label: "本地桥接",
    badge: "进阶 · 自担风险",
    tone: "neutral",
    desc: "把提示词发给你本机/自建的桥接服务，由它用 Cookie 调用网页接口并回传视频地址。",
    detail: `需要自行部署桥接（如 ${BRIDGE_PROJECTS.map(({ name }) => name).join(" / ")} 等），豆包接口变动会让桥接失效。`,
  },
];

export const DEFAULT_BRIDGE = "http://127.0.0.1:8787";

/** An empty address is fine: it clears the stored one. */
export function normalizeBridgeUrl(input: string | undefined): {
  ok: boolean;
  url: string;
  message: string;
} {
  const url = withScheme(input ?? "").replace(/\/+$/, "");
  if (!url) return { ok: true, url, message: "已清空桥接地址" };
  return /^https?:\/\/\S+$/i.test(url)
    ? { ok: true, url, message: "桥接地址可用" }
    : { ok: false, url, message: "桥接地址需以 http:// 或 https:// 开头" };
}

export function needsBridge(config: DoubaoConfig | null): boolean {
  return config?.mode === "cookie-api" && !config.bridgeBaseUrl?.trim();
}

/** An account whose cookie wasn't stored can't make anything, switched on or not. */
export function canGenerate({ enabled, cookieMasked }: DoubaoAccount): boolean {
  return enabled && cookieMasked !== "";
}

export function accountStatusBadge({
  status,
  cookieMasked,
}: Pick<DoubaoAccount, "status" | "cookieMasked">): { text: string; tone: Tone } {
  if (!cookieMasked) return { text: "缺少 Cookie", tone: "warning" };
  if (status === "ok") return { text: "正常", tone: "success" };
  if (status === "error") return { text: "异常", tone: "warning" };
  return { text: "未验证", tone: "neutral" };
}

export function hostOf(url: string): string {
  return URL.canParse(url) ? new URL(url).host : url;
}
