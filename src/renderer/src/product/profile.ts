import { isRecord } from "../../../shared/isRecord.ts";
import { readJson } from "../browser/uiStorage.ts";
import { writeSafely } from "../stores/typed/typedStorage.ts";
import { cleanText } from "./storedValues.ts";

export const PRODUCT_PROFILE_KEY = "iw.productProfile";

/** More than these are neither stored nor sent to the model. */
export const MAX_SELLING_POINTS = 12;

/** What both wizards start from. It is stored and exported in this order. */
export interface ProductProfile {
  name: string;
  intro: string;
  sellingPoints: string[];
  audience: string;
  referenceUrl: string;
  /** ISO time of the last save; empty before the first. */
  updatedAt: string;
}

export function normalizeProductProfile(value: unknown): ProductProfile {
  const fields = isRecord(value) ? value : {};
  return {
    name: cleanText(fields.name, 80),
    intro: cleanText(fields.intro, 600),
    sellingPoints: cleanPoints(fields.sellingPoints),
    audience: cleanText(fields.audience, 200),
    referenceUrl: cleanText(fields.referenceUrl, 500),
    updatedAt: cleanText(fields.updatedAt, 40),
  };
}

function cleanPoints(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  const points = new Set(value.map((point) => cleanText(point, 120)));
  points.delete("");
  return [...points].slice(0, MAX_SELLING_POINTS);
}

export function loadProductProfile(): ProductProfile {
  return normalizeProductProfile(readJson(PRODUCT_PROFILE_KEY));
}

/** The profile as it was stored, or would have been where storage refuses. */
export function saveProductProfile(profile: ProductProfile): ProductProfile {
  const saved = { ...normalizeProductProfile(profile), updatedAt: new Date().toISOString() };
  writeSafely(PRODUCT_PROFILE_KEY, JSON.stringify(saved));
  return saved;
}
