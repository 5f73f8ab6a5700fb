import { isRecord } from "../../../shared/isRecord.ts";
import { lastMadeFirst } from "../../../shared/newestFirst.ts";
import { randomCharacters } from "../../../shared/randomCharacters.ts";
import { readJson } from "../browser/uiStorage.ts";
import { forgetStored, writeSafely } from "../stores/typed/typedStorage.ts";
import { cleanText } from "./storedValues.ts";

export const PRODUCT_OUTPUTS_KEY = "iw.productOutputs";
export const MAX_PRODUCT_OUTPUTS = 5;

export const PRODUCT_OUTPUT_KIND_TEXT = {
  promo: "产品宣传片",
  selling: "带货脚本",
};

export type ProductOutputKind = keyof typeof PRODUCT_OUTPUT_KIND_TEXT;

/** A reply of the model, stored for looking back. */
export interface ProductOutput {
  id: string;
  kind: ProductOutputKind;
  title: string;
  createdAt: string;
  content: string;
}

/** Newest first. */
export function loadProductOutputs(): ProductOutput[] {
  const stored = readJson(PRODUCT_OUTPUTS_KEY);
  if (!Array.isArray(stored)) return [];
  return stored.flatMap(normalizeOutput).sort(lastMadeFirst).slice(0, MAX_PRODUCT_OUTPUTS);
}

function normalizeOutput(value: unknown): ProductOutput[] {
  if (!isRecord(value)) return [];
  const { kind } = value;
  const content = cleanText(value.content, 20_000);
  if ((kind !== "promo" && kind !== "selling") || !content) return [];
  const createdAt = cleanText(value.createdAt, 40) || new Date(0).toISOString();
  return [
    {
      id: cleanText(value.id, 80) || `po-legacy-${createdAt}`,
      kind,
      title: cleanText(value.title, 120) || PRODUCT_OUTPUT_KIND_TEXT[kind],
      createdAt,
      content,
    },
  ];
}

const watchers = new Set<() => void>();

/** Tells when a reply was put in front, which may end while its wizard isn't shown. */
export function onNewOutput(tell: () => void): () => void {
  watchers.add(tell);
  return () => watchers.delete(tell);
}

/** Puts a reply in front; the oldest makes room. Blank content changes nothing. */
export function appendProductOutput(
  output: Pick<ProductOutput, "kind" | "title" | "content">,
): ProductOutput[] {
  const added = normalizeOutput({
    ...output,
    id: `po-${Date.now().toString(36)}-${randomCharacters(5)}`,
    createdAt: new Date().toISOString(),
  });
  const stored = loadProductOutputs();
  if (added.length === 0) return stored;
  const outputs = writeOutputs([...added, ...stored]);
  for (const tell of watchers) tell();
  return outputs;
}

export function removeProductOutput(id: string): ProductOutput[] {
  return writeOutputs(loadProductOutputs().filter((output) => output.id !== id));
}

export function clearProductOutputs(): void {
  forgetStored(PRODUCT_OUTPUTS_KEY);
}

function writeOutputs(outputs: ProductOutput[]): ProductOutput[] {
  const newest = outputs.slice(0, MAX_PRODUCT_OUTPUTS);
  writeSafely(PRODUCT_OUTPUTS_KEY, JSON.stringify(newest));
  return newest;
}
