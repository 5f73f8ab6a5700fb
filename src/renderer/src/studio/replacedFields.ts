import { isSame } from "../../../shared/isSame.ts";
import { drop, type KeptRule, leave, offer, takeBack } from "../../../shared/keptRule.ts";
import type { FieldWayBackProps } from "./FieldWayBack.tsx";

/** Fields that change together, as those of a form, and what was written over in them. */
export interface Filled<F> {
  fields: F;
  /** What each action wrote over, as it is offered. Earlier versions kept that of one. */
  replaced: readonly Partial<F>[] | Partial<F> | null;
  /** What the line says of it; nothing for what needs no way back. */
  textOf: (replaced: Partial<F>) => string;
}

const FIELDS: KeptRule<object> = { isOwn: () => true, isSame };

const keptIn = <F extends object>({ replaced, textOf }: Filled<F>) =>
  ([replaced ?? []].flat() as Partial<F>[]).filter(textOf);

/** What stands where `next` has something else. */
function leaving<F extends object>({ fields, textOf }: Filled<F>, next: Partial<F>): Partial<F>[] {
  const changing = Object.entries(fields).filter(
    ([name, value]) => name in next && !isSame(value, next[name as keyof F]),
  );
  return [Object.fromEntries(changing) as Partial<F>].filter(textOf);
}

export function fill<F extends object>(form: Filled<F>, next: Partial<F>): Filled<F> {
  const replaced = leave<Partial<F>>(FIELDS, keptIn(form), leaving(form, next));
  return { ...form, fields: { ...form.fields, ...next }, replaced };
}

/** For the line next to the fields; `put` takes them as they are then. */
export function wayBackTo<F extends object>(
  form: Filled<F>,
  put: (form: Filled<F>) => void,
): FieldWayBackProps {
  const { fields, textOf } = form;
  const kept = keptIn(form);
  const isThere = (each: Partial<F>) => isSame({ ...fields, ...each }, fields);
  const [first = {}] = offer<Partial<F>>(FIELDS, kept, isThere);
  return {
    replaced: textOf(first),
    onTakeBack() {
      const left = takeBack<Partial<F>>(FIELDS, kept, first, leaving(form, first));
      put({ ...form, fields: { ...fields, ...first }, replaced: left });
    },
    onDismiss: () => put({ ...form, replaced: drop<Partial<F>>(FIELDS, kept, first) }),
  };
}

/** The texts and lists of texts among the fields. */
export function textIn(fields: object): string {
  const texts = Object.values(fields).flat();
  return texts.filter((text) => typeof text === "string" && text.trim()).join("；");
}
