import type { ProviderConfig } from "../../../shared/types/settings.ts";
import { runState } from "../../base/runState.ts";
import { explainPlainGateway } from "../account/gatewayBase.ts";
import { Refusal, TOO_LONG, TOO_MANY_TOKENS } from "./refusal.ts";

/** What a request asks for. */
export interface Wishes {
  provider: ProviderConfig;
  model: string;
  messages: readonly object[];
  temperature?: number;
  maxTokens: number;
  /** Missing where the answer can only be read whole. */
  stream?: boolean;
  json?: boolean;
  /** Further fields of the request. */
  more?: object;
}

/** On which terms a server answers for a model, as far as its refusals have told. */
interface Terms {
  /** A model may take others: some take none above 1. */
  refusedTemperatures?: readonly number[];
  withoutJson?: boolean;
  stream?: boolean;
  /** The field that holds the limit, where it isn't `max_tokens`; null where there is none. */
  limitField?: "max_completion_tokens" | null;
  mostTokens?: number;
}

/** No model stops earlier: a smaller number in a refusal means something else, such as its status. */
const FEWEST_TOKENS = 1000;
const MOST_CHANGES = 5;

const state = runState(() => ({ known: new Map<string, Terms>() }));

/**
 * Sends a request; where the server only refuses a part of it, again without that. `isLimited`: the server
 * sets a limit of its own below the one that was wished for.
 */
export async function askOnTerms<T>(
  wishes: Wishes,
  send: (body: string) => Promise<T>,
): Promise<{ answer: T; isLimited: boolean }> {
  const { known } = state();
  const { provider, model, maxTokens } = wishes;
  const place = [provider.id, provider.baseUrl, model].join(" ");
  let terms = known.get(place) ?? {};
  for (let changes = 0; ; changes += 1) {
    try {
      const answer = await send(bodyOf(wishes, terms));
      known.set(place, { ...known.get(place), ...terms });
      const { limitField, mostTokens = maxTokens } = terms;
      return { answer, isLimited: limitField === null || mostTokens < maxTokens };
    } catch (error) {
      const others = error instanceof Refusal && otherTerms(wishes, terms, error);
      if (!others || changes === MOST_CHANGES) throw explainPlainGateway(error, provider);
      terms = { ...terms, ...others };
    }
  }
}

function bodyOf(
  { model, messages, temperature, maxTokens, stream, json, more }: Wishes,
  terms: Terms,
): string {
  const { limitField = "max_tokens", mostTokens = maxTokens, refusedTemperatures = [] } = terms;
  const isStream = stream !== undefined && (terms.stream ?? stream);
  return JSON.stringify({
    model,
    messages,
    ...(!refusedTemperatures.some((refused) => refused === temperature) && { temperature }),
    ...(limitField && { [limitField]: Math.min(maxTokens, mostTokens) }),
    ...(isStream && { stream: true }),
    ...(json && !terms.withoutJson && { response_format: { type: "json_object" } }),
    ...more,
  });
}

/** Which terms the refusal asks for; nothing when it is final. Each is tried once. */
function otherTerms(
  { temperature, maxTokens, stream, json }: Wishes,
  terms: Terms,
  { status, said, reason }: Refusal,
): Terms | undefined {
  if (![400, 422].includes(status) || reason === TOO_LONG) return undefined;
  const { refusedTemperatures = [] } = terms;
  if (
    temperature !== undefined &&
    !refusedTemperatures.includes(temperature) &&
    /temperature/i.test(said)
  ) {
    return { refusedTemperatures: [...refusedTemperatures, temperature] };
  }
  if (reason === TOO_MANY_TOKENS && terms.limitField !== null) {
    if (/not support|unsupported|unrecognized|unknown|not permitted|不支持/i.test(said)) {
      const isRenamed = !terms.limitField && said.includes("max_completion_tokens");
      return { limitField: isRenamed ? "max_completion_tokens" : null };
    }
    const mostTokens = limitIn(said, Math.min(maxTokens, terms.mostTokens ?? maxTokens));
    return mostTokens ? { mostTokens } : undefined;
  }
  if (stream !== undefined && terms.stream === undefined && /stream/i.test(said)) {
    return { stream: !stream };
  }
  // The prompt asks for JSON as well.
  const isAgainstJson = /json|response_format/i.test(said) || (status === 400 && !reason);
  if (json && !terms.withoutJson && isAgainstJson) return { withoutJson: true };
  return undefined;
}

/** The output limit that a refusal names, as in "the valid range is [1, 8192]". */
function limitIn(said: string, asked: number): number | undefined {
  const plain = said
    .replace(/(?<=\d),(?=\d{3}(?!\d))/g, "")
    .replace(/(\d+) \(exclusive\)/g, (_, end) => `${end - 1}`);
  const numbers = plain.match(/(?<![\w.-])\d+(?![\w-])/g)?.map(Number) ?? [];
  const limits = numbers.filter((number) => number >= FEWEST_TOKENS && number < asked);
  return limits.length > 0 ? Math.max(...limits) : undefined;
}
