import { isRecord } from "../../../shared/isRecord.ts";
import { isWebPage } from "../../base/http.ts";
import type { FailureKind } from "../../base/httpFailure.ts";
import { parseJson } from "../../base/parseJson.ts";

const ANSWERED_BY_A_PAGE = "服务器返回的是网页，不是模型的回复。";
const OUT_OF_ORDER = "模型服务暂时没有应答，请稍后重试。";

const MEND_KEY = "请检查 API Key 是否填对、是否仍然有效。";
const MEND_ADDRESS = "请检查 API 地址，它通常以 /v1 结尾。";
const MEND_MODEL = "服务器上没有这个模型，请检查模型名；有的服务商要填接入点 ID。";
const MEND_CERTIFICATE = "请检查系统时间是否准确；公司网络或安全软件也可能换掉了证书。";

const NO_SUCH_MODEL =
  /model[\s\S]{0,80}?(not[ _]?(exist|found)|unknown)|not found the model|模型.{0,60}(不存在|无可用渠道)/i;

/** A server's no, or the failure that it tells of in place of a reply. */
export class Refusal extends Error {
  /** The server's own words, which may quote the key. */
  readonly said: string;

  constructor(
    readonly status: number,
    body: string,
  ) {
    super();
    if (isWebPage(body)) this.said = this.isPassing ? OUT_OF_ORDER : ANSWERED_BY_A_PAGE;
    else this.said = wordsIn(parseJson(body)) || body;
  }

  /** Whether the same request may succeed a moment later. */
  get isPassing(): boolean {
    return this.status === 429 || this.status >= 500;
  }

  /** What the creator can mend, if that is known. */
  get advice(): string | undefined {
    if (this.said === ANSWERED_BY_A_PAGE) return MEND_ADDRESS;
    if (this.status !== 401 && NO_SUCH_MODEL.test(this.said)) return MEND_MODEL;
    if (this.status === 401 || this.status === 403) return MEND_KEY;
    return this.status === 404 ? MEND_ADDRESS : undefined;
  }
}

/** The failure that a server's JSON tells of; empty without one. */
export function wordsIn(payload: unknown): string {
  const error = isRecord(payload) ? payload.error : undefined;
  const words = isRecord(error) ? error.message || error.code || error.type : error;
  return words ? String(words) : "";
}

const ADVICE: Partial<Record<FailureKind, string>> = {
  address: MEND_ADDRESS,
  notFound: MEND_ADDRESS,
  refused: MEND_ADDRESS,
  noTls: MEND_ADDRESS,
  redirect: MEND_ADDRESS,
  certificate: MEND_CERTIFICATE,
};

/** What the creator can mend where no answer came. */
export function adviceWithoutAnswer(kind: FailureKind): string | undefined {
  return ADVICE[kind];
}
