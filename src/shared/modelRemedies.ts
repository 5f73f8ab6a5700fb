/** What the creator can do in the program when no model answers. */
interface Remedy {
  title: string;
  button: string;
  page: "settings/chat" | "account";
}

/** The words stand in the sentence of each failure that is mended so. */
const REMEDIES: readonly [words: RegExp, title: string, button: string, page?: "account"][] = [
  [/尚未配置可用的模型供应商/, "还没有接入可用的模型", "去接入"],
  [/尚未绑定密钥/, "还没有绑定密钥", "去绑定密钥", "account"],
  [/到「账号」页(绑定|检查密钥)/, "砚羽网关没有可用的模型", "去账号页", "account"],
  [/还没有填写 API Key/, "还没有填写密钥", "去填写密钥"],
  [/已停用，请到「设置/, "模型渠道已停用", "去启用"],
  [/请检查( API Key|密钥)/, "密钥没有被接受", "去检查密钥"],
  [/砚羽网关没有接受安全连接/, "没有安全连接", "去登录", "account"],
  [/砚羽网关的余额不足/, "余额不足", "去充值", "account"],
  [/超过了这个模型能读的长度/, "文字太长", "去调低 maxTokens"],
  [/调低 maxTokens/, "maxTokens 太高", "去调低 maxTokens"],
  [/调高 maxTokens/, "回复没有写完", "去调高 maxTokens"],
  [/模型名/, "找不到模型", "去检查模型名"],
  [/API 地址/, "连不上模型服务", "去检查地址"],
];

/** Nothing for a failure that no setting mends. */
export function remedyFor(message = ""): Remedy | undefined {
  const remedy = REMEDIES.find(([words]) => words.test(message));
  if (!remedy) return undefined;
  const [, title, button, page = "settings/chat"] = remedy;
  return { title, button, page };
}
