import { GATEWAY_CHANNEL_ID } from "../../../shared/channels.ts";
import { isRecord } from "../../../shared/isRecord.ts";
import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { asRecord } from "../../base/asRecord.ts";
import { isWebPage } from "../../base/http.ts";
import { parseJson } from "../../base/parseJson.ts";
import { hasTypedAddress } from "./channels.ts";

interface Cause {
  /** In the server's own code or words, which count before its status. */
  words?: RegExp;
  statuses?: readonly number[];
  advice: string;
  /** The same request may succeed a moment later. */
  isPassing?: boolean;
}

const NO_MONEY: Cause = {
  words:
    /insufficient[_ -]?((user|account)[_ ])?(quota|balance|credit|fund)|(balance|credits?|quota)[^.]{0,30}(insufficient|too low|not enough)|more credits|exceeded_current_quota|arrear|overdue|FreeTierOnly|SetLimitExceeded|(余额|额度)(不足|已?用[尽完])|预扣费|欠费/i,
  statuses: [402],
  advice: "账户余额不足，或免费额度已用完，请到服务商那里充值后再试。",
};
const WRONG_ADDRESS: Cause = {
  statuses: [404, 405],
  advice: "请检查 API 地址，它通常以 /v1 结尾。",
};
export const TOO_LONG: Cause = {
  words:
    /context[ _]length|context size|exceeds?[^.]{0,60}context|(prompt|input)[^.]{0,20}too long|range of input length|model token limit|(输入|上下文|prompt)[^。]{0,20}(过长|超长|超[出过])/i,
  statuses: [413],
  advice:
    "文字太长，超过了这个模型能读的长度，请缩短文字，或到「设置 → AI 对话」调低 maxTokens，给文字留出地方。",
};
export const TOO_MANY_TOKENS: Cause = {
  words: /max_?\w*tokens/i,
  advice: "maxTokens 超过了这个模型的上限，请到「设置 → AI 对话」调低 maxTokens。",
};
const OUT_OF_ORDER: Cause = {
  words: /overloaded|service unavailable|服务繁忙/i,
  advice: "模型服务暂时没有应答，请稍后重试。",
  isPassing: true,
};

/** The first whose words fit, else the one of the status. */
const CAUSES: readonly Cause[] = [
  NO_MONEY,
  {
    words:
      /content[ _](filter|policy|management)|usage policy|data_?inspection|inappropriate|content exists risk|sensitive[ _]?(words?|content|information)|敏感|违规|不安全/i,
    statuses: [451],
    advice: "服务商拒绝了这段文字，可以换个说法再试。",
  },
  TOO_LONG,
  TOO_MANY_TOKENS,
  {
    words: /(country|region|territory|location)[^.]{0,20}not supported/i,
    advice: "这家服务商不向你所在的地区提供服务，请换一家。",
  },
  {
    words:
      /(invalid|incorrect)[ _]api[ _]?key|api[ _]?key[^.]{0,30}(invalid|not valid|incorrect|expired|not found)|(令牌|密钥)[^。]{0,8}(无效|过期|错误)|无效的(令牌|密钥)/i,
    statuses: [401, 403],
    advice: "请检查 API Key 是否填对、是否仍然有效。",
  },
  {
    words: /not activated the model/i,
    advice: "这个模型还没有开通，请到服务商的控制台开通后再试。",
  },
  {
    words:
      /model[\s\S]{0,80}?(not[ _]?(exist|found)|unknown|disabled)|not found the model|no endpoints found|模型.{0,60}(不存在|无可用渠道)|无权访问模型/i,
    advice: "服务器上没有这个模型，请检查模型名；有的服务商要填接入点 ID。",
  },
  WRONG_ADDRESS,
  {
    words: /rate[ _-]?limit|too many requests|throttl|请求[^。]{0,6}(频繁|过多)/i,
    statuses: [429],
    advice: "请求太频繁，请稍等一会儿再试。",
    isPassing: true,
  },
  OUT_OF_ORDER,
];

/** A server's no, or the failure that it tells of in place of a reply. */
export class Refusal extends Error {
  /** The server's own words, which may quote the key. */
  readonly said: string;
  readonly reason: Cause | undefined;

  constructor(
    readonly status: number,
    body: string,
    /** How long the server wants to be left alone. */
    readonly restMs = 0,
  ) {
    super(`HTTP ${status}`);
    if (isWebPage(body)) {
      this.said = status >= 500 ? "" : "服务器返回的是网页，不是模型的回复。";
      this.reason = status >= 500 ? OUT_OF_ORDER : WRONG_ADDRESS;
      return;
    }
    const { words, code } = failureIn(parseJson(body));
    this.said = words || body.trim();
    const signs = `${code} ${this.said}`;
    this.reason =
      CAUSES.find((cause) => cause.words?.test(signs)) ??
      CAUSES.find(({ statuses }) => statuses?.includes(status)) ??
      (status >= 500 ? OUT_OF_ORDER : undefined);
  }
}

/** The model spent its whole limit on thoughts: some servers refuse, where others send an empty reply. */
export function isOutOfTokens(error: unknown): boolean {
  return error instanceof Refusal && /output limit was reached|higher max_tokens/i.test(error.said);
}

/** What a server's JSON tells of a failure. */
export function failureIn(payload: unknown): { words: string; code: string } {
  const answer = asRecord(Array.isArray(payload) ? payload[0] : payload);
  const error = answer.error ?? answer;
  if (!isRecord(error)) return { words: String(error), code: "" };
  const { message, code, type } = error;
  return { words: String(message || code || type || ""), code: [code, type].join(" ") };
}

/** What the creator can do about it, if that is known. */
export function adviceOn({ reason }: Refusal, provider: ProviderConfig): string | undefined {
  if (reason === NO_MONEY && provider.id === GATEWAY_CHANNEL_ID) {
    return "砚羽网关的余额不足，请到「账号」页充值后再试。";
  }
  const isOurs = reason === WRONG_ADDRESS && !hasTypedAddress(provider);
  return (isOurs ? OUT_OF_ORDER : reason)?.advice;
}
