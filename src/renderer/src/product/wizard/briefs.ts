import type { StoreApi } from "zustand";
import { promptRun, type StoredReply } from "../../studio/promptRun.ts";
import { isSameProduct, joinProductNames, productNameNow, withNewName } from "../currentProduct.ts";
import { normalizeProductProfile, type ProductProfile } from "../profile.ts";

/** What a wizard's form tells of a product, whichever wizard it is. */
export interface ProductForm {
  productName: string;
  /** The profile's: the form doesn't show it. */
  referenceUrl?: string;
}

/** What a reply was written from. Its product has the name there that the reply calls it by. */
export interface Brief<Form> {
  profile: ProductProfile;
  form: Form;
}

export interface Briefs<Form> {
  /** What a new reply is stored with: `briefOf` reads it. `from`: the reply that it is made from. */
  source(from?: StoredReply | null): string;
  /** The product as the reply knows it, or else the form, with the creator's other choices as they are now. */
  briefOf(reply: StoredReply | null): Brief<Form>;
  /** The reply as it reads with the product's name of today. */
  underNewName(reply: StoredReply | null): StoredReply | null;
  /** Whether the form tells something else of the product than the reply knows. */
  isOutdated(reply: StoredReply | null): boolean;
  /** A new script may be for the next product, while the storyboard is still for the last one. */
  areForOneProduct(reply: StoredReply | null, other: StoredReply | null): boolean;
  /** The reply, and those that know the same, count as written from the form as it is now. */
  takeForm(reply: StoredReply): void;
}

/** Replies and their products: the form may already tell of the next one. */
export function newBriefs<Form extends ProductForm>(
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
  const knownTo = (reply: StoredReply | null) => productIn(briefOf(reply).form);

  function briefOf(reply: StoredReply | null): Brief<Form> {
    const now = getState();
    const then = sourceOf<Form>(reply);
    if (!then) return ofOneProduct(now);
    const product = Object.fromEntries(productFields.map((field) => [field, then.form[field]]));
    const productName = currentName(then.form.productName, now.form.productName);
    return ofOneProduct({
      profile: then.profile,
      form: { ...now.form, ...product, productName },
    });
  }

  return {
    source: (from = null) => JSON.stringify(briefOf(from)),
    briefOf,
    underNewName(reply) {
      const name = sourceOf<Form>(reply)?.form.productName.trim();
      if (!reply || !name) return reply;
      const newName = briefOf(reply).form.productName.trim();
      return { ...reply, text: withNewName(reply.text, name, newName) };
    },
    isOutdated: (reply) => knownTo(reply) !== knownTo(null),
    areForOneProduct(reply, other) {
      const { productName } = briefOf(reply).form;
      return productName.trim()
        ? isSameProduct(productName, briefOf(other).form.productName)
        : knownTo(reply) === knownTo(other);
    },
    takeForm(outdated) {
      const known = knownTo(outdated);
      const taking = runs
        .map((run) => promptRun(run).state)
        .filter(({ getState }) => knownTo(getState().reply) === known);
      const names = [outdated, null].map((reply) => briefOf(reply).form.productName.trim());
      const isNamed = names.every(Boolean);
      if (isNamed) joinProductNames(names);
      const { profile, form } = briefOf(null);
      for (const { getState, setState } of taking) {
        const { reply } = getState();
        const productName =
          (isNamed && sourceOf<Form>(reply)?.form.productName) || form.productName;
        const source = JSON.stringify({ profile, form: { ...form, productName } });
        setState({ reply: reply && { ...reply, source } });
      }
    },
  };
}

/** Replies of earlier versions have none. */
const sourceOf = <Form>(reply: StoredReply | null): Brief<Form> | null =>
  reply?.source ? JSON.parse(reply.source) : null;

/** A product that was renamed is called as the form calls it, be it by an earlier name again. */
const currentName = (name: string, inForm: string) =>
  isSameProduct(name, inForm) ? inForm.trim() : productNameNow(name);

/** The form may name another product than the profile: then nothing of the profile counts. */
function ofOneProduct<Form extends ProductForm>({ profile, form }: Brief<Form>): Brief<Form> {
  const name = form.productName.trim();
  if (!name || !profile.name || isSameProduct(profile.name, name)) {
    return { profile: { ...profile, name: currentName(profile.name, name) }, form };
  }
  const own = "referenceUrl" in form ? { ...form, referenceUrl: "" } : form;
  return { profile: normalizeProductProfile({ ...own, name }), form: own };
}
