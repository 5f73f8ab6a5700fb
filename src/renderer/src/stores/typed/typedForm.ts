import { isSame } from "../../../../shared/isSame.ts";
import type { TextSaver } from "../../widgets/savedBy.ts";
import { byWork, forgetEntry } from "../projects/byWork.ts";
import { saveTyped } from "./saveTyped.ts";

/** A form that is still there when its dialog or page opens again, after a restart too. */
export interface TypedForm<F> extends TextSaver {
  use(key?: string): F;
  get(key?: string): F;
  change(fields: Partial<F>, key?: string): void;
  /** It was sent, saved or given up. */
  clear(key?: string): void;
}

/**
 * `empty` is how it begins. Where there is one form for each of several things, its key names the thing:
 * a work's id, or that, a slash and more. Such a form goes with its work.
 */
export function typedForm<F extends object>(name: string, empty: F): TypedForm<F> {
  const forms = byWork<F>();
  const home = saveTyped(name, forms, (all) => all, empty);
  const formIn = (all: Record<string, F>, key: string) => all[key] ?? empty;
  return {
    ...home,
    use: (key = "") => forms((all) => formIn(all, key)),
    get: (key = "") => formIn(forms.getState(), key),
    change(fields, key = "") {
      const form = { ...formIn(forms.getState(), key), ...fields };
      if (isSame(form, empty)) forgetEntry(forms, key);
      else forms.setState({ [key]: form });
    },
    clear(key = "") {
      forgetEntry(forms, key);
      // After a crash it would be there again, to be sent twice.
      void home.write();
    },
  };
}
