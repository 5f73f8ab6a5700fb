import { isRecord } from "../../../../shared/isRecord.ts";

/** What the sample lacks says nothing of what may stand there. */
const isLike = (sample: unknown, value: unknown) =>
  sample == null ||
  (typeof value === typeof sample &&
    isRecord(value) === isRecord(sample) &&
    Array.isArray(value) === Array.isArray(sample));

/**
 * What another version stored, fit for this one: fields that are new since, or of another kind, are as in
 * the sample.
 */
export function likeSample<T>(sample: T, value: unknown): T {
  if (!isLike(sample, value)) return sample;
  if (!isRecord(sample) || !isRecord(value)) return value as T;
  const fitted = Object.entries(sample).map(([name, own]) => [name, likeSample(own, value[name])]);
  return { ...value, ...Object.fromEntries(fitted) };
}

/** The same for each entry; one of which nothing can be made is left out. */
export function eachLikeSample<T>(sample: T, values: Record<string, unknown>): Record<string, T> {
  return Object.fromEntries(
    Object.entries(values)
      .filter(([, value]) => isLike(sample, value))
      .map(([name, value]) => [name, likeSample(sample, value)]),
  );
}
