import type { StoreApi } from "zustand";
import type { StoredReply } from "../../studio/promptRun.ts";
import { isSameProduct } from "../currentProduct.ts";
import { normalizeProductProfile, type ProductProfile } from "../profile.ts";

/** What a wizard's form tells of a product, whichever wizard it is. */
export interface ProductForm {
  productName: string;
  sellingPoints: string[];
  /** The profile's: the form doesn't show it. */
  referenceUrl?: string;
}

/** What the form tells of the product, with what the creator calls it. The rest is how they want the film. */
export type ProductFields<Form> = readonly (readonly [field: keyof Form, label: string])[];

/** What the model, the video prompts and the exports are told. */
export interface Brief<Form> {
  profile: ProductProfile;
  form: Form;
}

/** A reply's brief, and that of the script which a storyboard was made from. */
interface Source<Form> extends Brief<Form> {
  from?: Source<Form> | null;
}

export interface Briefs<Form> {
  /** What a new reply is stored with. `from`: the one that it is made from. */
  source(from?: StoredReply | null): string;
  /**
   * For whatever is made of the reply: the form as it is now. Where that names another product, the reply's
   * own, with the creator's other choices as they are now.
   */
  briefOf(reply: StoredReply | null): Brief<Form>;
  /**
   * The labels of what the creator has changed of the product since the reply was written, or since the one
   * that it was made from.
   */
  changesSince(reply: StoredReply | null): string[];
  /** A new script may be for the next product, while the storyboard is still for the last one. */
  areForOneProduct(reply: StoredReply | null, other: StoredReply | null): boolean;
}

/** Replies and their products: the form may already tell of the next one. */
export function newBriefs<Form extends ProductForm>(
  { getState }: Pick<StoreApi<Brief<Form>>, "getState">,
  productFields: ProductFields<Form>,
): Briefs<Form> {
  function briefOf(reply: StoredReply | null): Brief<Form> {
    const now = ofOneProduct(getState());
    const then = sourceOf<Form>(reply);
    if (!then || isSameProduct(then.form.productName, now.form.productName)) return now;
    const product = Object.fromEntries(productFields.map(([field]) => [field, then.form[field]]));
    return { profile: then.profile, form: { ...now.form, ...product } };
  }
  const nameIn = (reply: StoredReply | null) => briefOf(reply).form.productName;

  return {
    source: (from = null) => JSON.stringify({ ...briefOf(from), from: sourceOf(from) }),
    briefOf,
    changesSince(reply) {
      const { form } = briefOf(null);
      const source = sourceOf<Form>(reply);
      const known = [source, source?.from].flatMap((then) => then?.form ?? []);
      return productFields
        .filter(([field]) => known.some((then) => textOf(then[field]) !== textOf(form[field])))
        .map(([, label]) => label);
    },
    areForOneProduct: (reply, other) => isSameProduct(nameIn(reply), nameIn(other)),
  };
}

const textOf = (value: unknown) =>
  typeof value === "string" ? value.trim() : JSON.stringify(value);

/** Replies of earlier versions have none. */
const sourceOf = <Form>(reply: StoredReply | null): Source<Form> | null =>
  reply?.source ? JSON.parse(reply.source) : null;

/** The form may name another product than the profile: then nothing of the profile counts. */
function ofOneProduct<Form extends ProductForm>({ profile, form }: Brief<Form>): Brief<Form> {
  const name = form.productName.trim();
  if (!name || !profile.name || isSameProduct(profile.name, name)) return { profile, form };
  const own = "referenceUrl" in form ? { ...form, referenceUrl: "" } : form;
  return { profile: normalizeProductProfile({ ...own, name }), form: own };
}
