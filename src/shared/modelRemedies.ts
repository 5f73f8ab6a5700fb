/** What the creator can do in the program when no model answers. */
interface Remedy {
  title: string;
  button: string;
  page: "settings/chat" | "account";
}

interface ModelFailure {
  /** What the creator reads. More may stand around it. */
  sentence: string;
  /** The part that tells the failure, where other wordings share it: chats keep those of earlier versions. */
  sign?: string;
  /** Missing where no setting mends it. */
  remedy?: Remedy;
}

const inSettings = (title: string, button: string): Remedy => ({
  title,
  button,
  page: "settings/chat",
});
const inAccount = (title: string, button: string): Remedy => ({ title, button, page: "account" });

/** The field's name in the settings. Whatever fails on the way to the address names it too. */
export const ADDRESS_FIELD = "API 地址";

const NOT_CONNECTED = inSettings("还没有接入可用的模型", "去接入");
const UNKNOWN_MODEL = inSettings("找不到模型", "去检查模型名");
const NO_GATEWAY_MODELS = inAccount("砚羽网关没有可用的模型", "去账号页");
const LIMIT_TOO_LOW = {
  sign: "调高 maxTokens",
  remedy: inSettings("回复没有写完", "去调高 maxTokens"),
};

/** The first that a message tells of decides. */
const FAILURES = {
  noChannel: {
    sentence:
      "尚未配置可用的模型供应商：请到「设置 → AI 对话」添加供应商并填写 API Key，或到「账号」页登录砚羽网关并绑定密钥。",
    sign: "尚未配置可用的模型供应商",
    remedy: NOT_CONNECTED,
  },
  noGatewayKey: {
    sentence:
      "砚羽网关尚未绑定密钥：请到「账号」页登录并绑定 API 密钥后再使用创作功能，或到「设置 → AI 对话」填写自己的 API Key。",
    sign: "砚羽网关尚未绑定密钥",
    remedy: NOT_CONNECTED,
  },
  noCatalogKey: {
    sentence: "还没有绑定砚羽网关的密钥，请先到「账号」页绑定，再同步模型",
    remedy: NO_GATEWAY_MODELS,
  },
  emptyCatalog: {
    sentence: "砚羽网关没有给出模型列表，请稍后重试；一直这样时，请到「账号」页检查密钥是否有效",
    remedy: NO_GATEWAY_MODELS,
  },
  plainGateway: {
    sentence:
      "砚羽网关没有接受安全连接（https），密钥没有发出。请换个网络再试，或到「账号」页登录。",
    remedy: inAccount("没有安全连接", "去登录"),
  },
  noKey: {
    sentence: "还没有填写 API Key，请到「设置 → AI 对话」中完善。",
    sign: "还没有填写 API Key",
    remedy: inSettings("还没有填写密钥", "去填写密钥"),
  },
  switchedOff: {
    sentence: "已停用，请到「设置 → AI 对话」中启用。",
    remedy: inSettings("模型渠道已停用", "去启用"),
  },
  noModel: {
    sentence: "没有可用模型，请到「设置 → AI 对话」添加模型名。",
    sign: "没有可用模型，请",
    remedy: UNKNOWN_MODEL,
  },
  noMoney: { sentence: "账户余额不足，或免费额度已用完，请到服务商那里充值后再试。" },
  noGatewayMoney: {
    sentence: "砚羽网关的余额不足，请到「账号」页充值后再试。",
    remedy: inAccount("余额不足", "去充值"),
  },
  refusedText: { sentence: "服务商拒绝了这段文字，可以换个说法再试。" },
  tooLong: {
    sentence:
      "文字太长，超过了这个模型能读的长度，请缩短文字，或到「设置 → AI 对话」调低 maxTokens，给文字留出地方。",
    sign: "调低 maxTokens，给文字留出地方",
    remedy: inSettings("文字太长", "去调低 maxTokens"),
  },
  /** The answer had little room already. */
  messageTooLong: {
    sentence: "文字太长，超过了这个模型能读的长度，请写短些，或更换模型。",
  },
  tooManyTokens: {
    sentence: "maxTokens 超过了这个模型的上限，请到「设置 → AI 对话」调低 maxTokens。",
    sign: "maxTokens 超过了这个模型的上限",
    remedy: inSettings("maxTokens 太高", "去调低 maxTokens"),
  },
  nothingBeforeLimit: {
    sentence:
      "模型还没有写出回答就达到了单次输出上限，请更换模型，或到「设置 → AI 对话」调高 maxTokens。",
    ...LIMIT_TOO_LOW,
  },
  cutOff: {
    sentence:
      "模型的回复达到了单次输出上限，结尾不完整；可到「设置 → AI 对话」调高 maxTokens 后重试。",
    ...LIMIT_TOO_LOW,
  },
  cutOffOperation: {
    sentence:
      "模型的回复达到了单次输出上限，没有写完一个操作；可到「设置 → AI 对话」调高 maxTokens 后重试。",
    ...LIMIT_TOO_LOW,
  },
  refusedRegion: { sentence: "这家服务商不向你所在的地区提供服务，请换一家。" },
  refusedNetwork: {
    sentence: "服务商不接受来自你的网络地址（IP）的请求，请到它的控制台放行，或换个网络再试。",
  },
  unverified: { sentence: "服务商要求先完成账户认证，请到它的控制台认证后再试。" },
  notOpened: { sentence: "这个模型还没有开通，请到服务商的控制台开通后再试。" },
  refusedKey: {
    sentence: "请检查 API Key 是否填对、是否仍然有效。",
    remedy: inSettings("密钥没有被接受", "去检查密钥"),
  },
  /** A key that no request can carry. */
  unsendable: {
    sentence: "请求无法完成，请检查密钥",
    remedy: inSettings("请求发不出去", "去检查密钥"),
  },
  unknownModel: {
    sentence: "服务器上没有这个模型，请检查模型名；有的服务商要填接入点 ID。",
    remedy: UNKNOWN_MODEL,
  },
  wrongAddress: {
    sentence: `请检查 ${ADDRESS_FIELD}，它通常以 /v1 结尾。`,
    sign: ADDRESS_FIELD,
    remedy: inSettings("连不上模型服务", "去检查地址"),
  },
  tooManyRequests: { sentence: "请求太频繁，请稍等一会儿再试。" },
  outOfOrder: { sentence: "模型服务暂时没有应答，请稍后重试。" },
} satisfies Record<string, ModelFailure>;

export type ModelFailureKind = keyof typeof FAILURES;

export const MODEL_FAILURES: Readonly<Record<ModelFailureKind, ModelFailure>> = FAILURES;

/** Nothing for a failure that no setting mends. */
export function remedyFor(message = ""): Remedy | undefined {
  return Object.values(MODEL_FAILURES).find(
    ({ sentence, sign = sentence, remedy }) => remedy && message.includes(sign),
  )?.remedy;
}
