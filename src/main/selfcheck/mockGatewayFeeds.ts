/*
 * Fixed answers for the mock services: a gateway's status, a price list with the model names taken
 * from it, and the update and styles that the mock site serves. Small helpers fill in the fields
 * that a kind of entry leaves at zero or repeats.
 */
import { BRAND } from "../../shared/brand.ts";

/** Quota units per US dollar. */
export const MOCK_QUOTA_PER_UNIT = 500_000;

export const MOCK_STATUS = {
  system_name: "模拟网关",
  version: "v0.13.2",
  // Gateways announce what their administrators forgot to fill in.
  server_address: "http://localhost:3000",
  quota_per_unit: MOCK_QUOTA_PER_UNIT,
  usd_exchange_rate: 7.3,
};

const perToken = (model_name: string, model_ratio: number, completion_ratio: number) => ({
  model_name,
  quota_type: 0,
  model_ratio,
  model_price: 0,
  completion_ratio,
});

const perCall = (model_name: string, model_price: number) => ({
  model_name,
  quota_type: 1,
  model_ratio: 0,
  model_price,
  completion_ratio: 0,
});

export const MOCK_PRICES = [
  perToken("deepseek-chat", 0.14, 2),
  perToken("gpt-4o-mini", 0.075, 4),
  perToken("gemini-2.5-flash", 0.15, 8),
  perToken("claude-sonnet-4-5", 1.5, 5),
  perToken("qwen3-max", 0.6, 4),
  perCall("gpt-image-2", 0.04),
  perCall("seedance-2", 0.4),
];

export const MOCK_MODELS = MOCK_PRICES.map(({ model_name }) => model_name);

/**
 * parseInt stops at the first dot, so 1.4.2 gives 1 and the update is announced as 2.0.0, newer
 * than the running version whatever its minor part. The version has to start with a digit, or this
 * becomes NaN.
 */
const NEXT_MAJOR = Number.parseInt(BRAND.version, 10) + 1;

export const MOCK_UPDATE = { version: `${NEXT_MAJOR}.0.0`, notes: "模拟的新版本" };

const style = (id: string, kind: string, name: string, content: string) => ({
  id,
  name,
  content,
  kind,
  genres: ["novel"],
  description: name,
});

export const MOCK_STYLES = [
  style("cold-ink", "bible", "冷墨", "句子短，少用形容词。"),
  style("lamp", "bible", "灯下", "叙述平缓，留白多。"),
  style("street", "prompt", "市井", "对话多用口语。"),
  style("frost", "prompt", "霜刃", "动作描写利落。"),
];
