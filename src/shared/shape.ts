import { isRecord } from "./isRecord.ts";

type Fields = Record<string, unknown>;

/** Describes a value of a file: its type, and what becomes of one that isn't as it should be. */
export interface Shape<T> {
  /** The value itself where it is sound, else the nearest sound one. */
  read(value: unknown, place: Place): T;
  /** Whether anything can be made of the value. A list leaves out what can't be used. */
  fits(value: unknown): boolean;
}

interface ChoiceShape<T> extends Shape<T> {
  values: readonly T[];
}

interface OptionalShape<T> extends Shape<T | undefined> {
  isOptional: true;
}

/** Where a value stands. */
export interface Place {
  /** The record around it, as the file has it. */
  record: Fields;
  /** The place of that record in its list. */
  index: number;
  around: Place | null;
  reading: Reading;
}

interface Reading {
  changedAt: string;
  isMended: boolean;
}

export type TypeOf<S> = S extends Shape<infer T> ? T : never;

type RecordOf<F> = {
  [K in keyof F as F[K] extends { isOptional: true } ? never : K]: TypeOf<F[K]>;
} & {
  [K in keyof F as F[K] extends { isOptional: true } ? K : never]?: TypeOf<F[K]>;
};

/** What stands in the place of a missing value. */
type Otherwise<T> = T | ((place: Place) => T);

export interface Read<T> {
  value: T;
  /** Whether something of the file couldn't be taken as it stands. What only lacked doesn't count. */
  isMended: boolean;
}

/**
 * The value of a file as its shape describes it. Fields that the shape doesn't know stay, and every
 * record that is sound stays the same object. Null when nothing can be made of the value.
 */
export function readAs<T>(shape: Shape<T>, value: unknown, changedAt = ""): Read<T> | null {
  if (!shape.fits(value)) return null;
  const reading = { changedAt, isMended: false };
  const read = shape.read(value, { record: {}, index: 0, around: null, reading });
  return { value: read, isMended: reading.isMended };
}

function instead<T>(otherwise: Otherwise<T>, value: unknown, place: Place): T {
  if (value != null) place.reading.isMended = true;
  return otherwise instanceof Function ? otherwise(place) : otherwise;
}

function mended<T>(value: T, place: Place): T {
  place.reading.isMended = true;
  return value;
}

/** The text that a person would find in the value. */
function textIn(value: unknown): string {
  if (typeof value === "string") return value;
  if (typeof value === "number" || typeof value === "boolean") return String(value);
  if (Array.isArray(value)) return value.map(textIn).filter(Boolean).join("\n");
  return isRecord(value) ? textIn(value.text ?? value.content ?? "") : "";
}

export function text(otherwise: Otherwise<string> = ""): Shape<string> {
  return {
    fits: (value) => typeof value === "string" || textIn(value) !== "",
    read(value, place) {
      if (typeof value === "string") return value;
      const found = textIn(value);
      if (!found) return instead(otherwise, value, place);
      return typeof value === "object" ? mended(found, place) : found;
    },
  };
}

/** A text that means only what stands there, such as a path. */
export function exactText(otherwise: Otherwise<string> = ""): Shape<string> {
  const isSound = (value: unknown) => typeof value === "string";
  return {
    fits: isSound,
    read: (value, place) => (isSound(value) ? (value as string) : instead(otherwise, value, place)),
  };
}

/** The name of a record among others. One without it is known by its place, the same at each reading. */
export function id(): Shape<string> {
  const whole = text(({ around }) => (around ? placeName(around) : "1"));
  return {
    fits: whole.fits,
    read: (value, place) => whole.read(value === "" ? null : value, place),
  };
}

function placeName({ index, around }: Place): string {
  return around?.around ? `${placeName(around)}-${index + 1}` : `${index + 1}`;
}

/** A time in ISO form; a file that lacks it was changed then. */
export function time(): Shape<string> {
  return text(({ reading }) => reading.changedAt);
}

export function number(
  otherwise: Otherwise<number> = 0,
  { from = Number.MIN_SAFE_INTEGER, to = Number.MAX_SAFE_INTEGER } = {},
): Shape<number> {
  const isSound = (value: unknown): value is number =>
    typeof value === "number" && value >= from && value <= to;
  const typed = (value: unknown) =>
    typeof value === "string" && value.trim() ? Number(value) : undefined;
  return {
    fits: (value) => isSound(value) || isSound(typed(value)),
    read(value, place) {
      if (isSound(value)) return value;
      const meant = typed(value);
      return isSound(meant) ? meant : instead(otherwise, value, place);
    },
  };
}

export function textOrNumber(): Shape<string | number> {
  const isSound = (value: unknown) => typeof value === "string" || typeof value === "number";
  return {
    fits: isSound,
    read: (value, place) =>
      isSound(value) ? (value as string | number) : instead("", value, place),
  };
}

export function flag(otherwise: Otherwise<boolean> = false): Shape<boolean> {
  return {
    fits: (value) => typeof value === "boolean",
    read: (value, place) => (typeof value === "boolean" ? value : instead(otherwise, value, place)),
  };
}

export function oneOf<const T extends string>(
  values: readonly T[],
  otherwise: Otherwise<NoInfer<T>>,
): ChoiceShape<T> {
  const isSound = (value: unknown): value is T => values.includes(value as T);
  return {
    values,
    fits: isSound,
    read: (value, place) => (isSound(value) ? value : instead(otherwise, value, place)),
  };
}

/** Null is a sound value, and stands for what can't be used. */
export function orNull<T>(shape: Shape<T>): Shape<T | null> {
  return {
    fits: (value) => value === null || shape.fits(value),
    read(value, place) {
      if (value === null) return null;
      return shape.fits(value) ? shape.read(value, place) : instead(null, value, place);
    },
  };
}

/** The record may lack the field. What can't be used is left out. */
export function optional<T>(shape: Shape<T>): OptionalShape<T> {
  return {
    isOptional: true,
    fits: shape.fits,
    read(value, place) {
      if (value === undefined) return undefined;
      return shape.fits(value) ? shape.read(value, place) : instead(undefined, value, place);
    },
  };
}

/** Short names, which a person may have typed as one text. */
export function names<T>(entry: Shape<T>, otherwise?: Otherwise<NoInfer<T>[]>): Shape<T[]> {
  const whole = list(entry, otherwise);
  return {
    fits: (value) => typeof value === "string" || whole.fits(value),
    read(value, place) {
      if (typeof value !== "string") return whole.read(value, place);
      const typed = value.split(/[\s,，;；、]+/).filter(Boolean);
      return whole.read(value ? mended(typed, place) : typed, place);
    },
  };
}

export function list<T>(
  entry: Shape<T>,
  otherwise: Otherwise<NoInfer<T>[]> = () => [],
): Shape<T[]> {
  const entriesIn = (value: unknown): unknown[] => {
    if (Array.isArray(value)) return value;
    if (value === "") return [];
    const named = isRecord(value) ? Object.values(value) : [];
    if (named.length > 0 && named.every((one) => typeof one === "object" && entry.fits(one))) {
      return named;
    }
    return !isRecord(value) && entry.fits(value) ? [value] : [];
  };
  return {
    fits: (value) => Array.isArray(value) || entriesIn(value).length > 0,
    read(value, place) {
      const stored = entriesIn(value);
      if (stored !== value && stored.length === 0) return instead(otherwise, value, place);
      let isSame = stored === value;
      if (!isSame) mended(value, place);
      const read: T[] = [];
      for (const one of stored) {
        if (entry.fits(one)) {
          const fitting = entry.read(one, { ...place, index: read.length });
          isSame &&= fitting === one;
          read.push(fitting);
        } else {
          isSame = false;
          // A hole in the list holds nothing that could be lost.
          if (one !== null) mended(one, place);
        }
      }
      return isSame ? (value as T[]) : read;
    },
  };
}

/** A record whose fields have names of their own, such as headers. */
export function named<T>(entry: Shape<T>): Shape<Record<string, T>> {
  return {
    fits: isRecord,
    read(value, place) {
      if (!isRecord(value)) return instead(() => ({}), value, place);
      const fitting = Object.entries(value).filter(([, one]) => entry.fits(one));
      const read = fitting.map(([name, one]) => [name, entry.read(one, place)] as const);
      const isSame =
        fitting.length === Object.keys(value).length &&
        read.every(([name, one]) => one === value[name]);
      if (isSame) return value as Record<string, T>;
      return mended(Object.fromEntries(read), place);
    },
  };
}

export function record<F extends Record<string, Shape<unknown>>>(fields: F): Shape<RecordOf<F>> {
  const shapes = Object.entries(fields);
  return {
    fits: isRecord,
    read(value, place) {
      const stored = isRecord(value) ? value : instead<Fields>(() => ({}), value, place);
      const inside: Place = {
        record: stored,
        index: place.index,
        around: place,
        reading: place.reading,
      };
      let changed: Fields | undefined;
      for (const [name, shape] of shapes) {
        const own = stored[name];
        const read = shape.read(own, inside);
        if (read === own) continue;
        changed ??= { ...stored };
        if (read === undefined) delete changed[name];
        else changed[name] = read;
      }
      // Every field went through its shape.
      return (changed ?? stored) as RecordOf<F>;
    },
  };
}
