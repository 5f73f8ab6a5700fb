import type { StoreApi } from "zustand";
import { type KeptReply, promptRun } from "../../studio/promptRun.ts";
import { isSameProduct, productNameNow } from "../currentProduct.ts";
import { normalizeProductProfile, type ProductProfile } from "../profile.ts";

/** What a reply was written from. */
export interface Brief<Form> {
  profile: ProductProfile;
  form: Form;
}

export interface Briefs<Form> {
  /** What a new reply is to be kept with: `briefOf` reads it. */
  source(): string;
  /** The product as the reply knows it, with the creator's other choices as they are now. */
  briefOf(reply: KeptReply | null): Brief<Form>;
  /** Whether the form tells something else of the product than the reply knows. */
  isOutdated(reply: KeptReply | null): boolean;
  /** A new script may be for the next product, while the storyboard is still for the last one. */
  areForOneProduct(reply: KeptReply | null, other: KeptReply | null): boolean;
  /** The reply, and those written from the same brief, count as written from the form as it is now. */
  takeForm(reply: KeptReply): void;
}

/** Replies and their products: the form may already tell of the next one. */
export function newBriefs<Form extends { productName: string }>(
  { getState }: Pick<StoreApi<Brief<Form>>, "getState">,
  runs: readonly string[],
  productFields: readonly (keyof Form)[],
): Briefs<Form> {
  const trimmed = (_: string, value: unknown) => (typeof value === "string" ? value.trim() : value);
  const productIn = (form: Form) =>
    JSON.stringify(
      productFields.map((field) => form[field]),
      trimmed,
    );

  function source(): string {
    const { profile, form } = getState();
    return JSON.stringify({ profile, form });
  }

  function briefOf(reply: KeptReply | null): Brief<Form> {
    const now = getState();
    // Replies of earlier versions have no source.
    if (!reply?.source) return { profile: profileOf(now), form: now.form };
    const then: Brief<Form> = JSON.parse(reply.source);
    const product = Object.fromEntries(productFields.map((field) => [field, then.form[field]]));
    const productName = currentName(then.form.productName, now.form.productName);
    const form = { ...now.form, ...product, productName };
    return { profile: profileOf({ profile: then.profile, form }), form };
  }

  return {
    source,
    briefOf,
    isOutdated: (reply) => productIn(briefOf(reply).form) !== productIn(getState().form),
    areForOneProduct(reply, other) {
      const { form } = briefOf(reply);
      const { form: otherForm } = briefOf(other);
      return form.productName.trim()
        ? isSameProduct(form.productName, otherForm.productName)
        : productIn(form) === productIn(otherForm);
    },
    takeForm(outdated) {
      for (const run of runs) {
        const { state } = promptRun(run);
        const { reply } = state.getState();
        if (reply?.source !== outdated.source) continue;
        state.setState({ reply: { ...reply, source: source() } });
      }
    },
  };
}

/** A product that was renamed is called as the form calls it, be it by an earlier name again. */
const currentName = (name: string, inForm: string) =>
  isSameProduct(name, inForm) ? inForm.trim() : productNameNow(name);

/** What is told of a product beside the form. The form may name another than the profile. */
function profileOf<Form extends { productName: string }>({ profile, form }: Brief<Form>) {
  const name = form.productName.trim();
  return !name || !profile.name || isSameProduct(profile.name, name)
    ? { ...profile, name: currentName(profile.name, name) }
    : normalizeProductProfile({ ...form, name });
}
