/** What the creator can do in the program when no model answers. */
interface Remedy {
  /** Stands in the sentence of each failure that it mends. */
  words: RegExp;
  title: string;
  button: string;
  page: "settings/chat" | "account";
}

const REMEDIES: readonly Remedy[] = [
  {
    words: /尚未配置可用的模型供应商/,
    title: "还没有接入可用的模型",
    button: "去接入",
    page: "settings/chat",
  },
  {
    words: /尚未绑定密钥/,
    title: "还没有绑定密钥",
    button: "去绑定密钥",
    page: "account",
  },
  {
    words: /还没有填写 API Key/,
    title: "还没有填写密钥",
    button: "去填写密钥",
    page: "settings/chat",
  },
  {
    words: /请检查( API Key|密钥)/,
    title: "密钥没有被接受",
    button: "去检查密钥",
    page: "settings/chat",
  },
  {
    words: /砚羽网关的余额不足/,
    title: "余额不足",
    button: "去充值",
    page: "account",
  },
  {
    words: /超过了这个模型能读的长度/,
    title: "文字太长",
    button: "去调低 maxTokens",
    page: "settings/chat",
  },
  {
    words: /调低 maxTokens/,
    title: "maxTokens 太高",
    button: "去调低 maxTokens",
    page: "settings/chat",
  },
  {
    words: /模型名/,
    title: "找不到模型",
    button: "去检查模型名",
    page: "settings/chat",
  },
  {
    words: /API 地址/,
    title: "连不上模型服务",
    button: "去检查地址",
    page: "settings/chat",
  },
];

/** Nothing for a failure that no setting mends. */
export function remedyFor(message: string | null | undefined): Remedy | undefined {
  return REMEDIES.find(({ words }) => words.test(message ?? ""));
}
