import { create } from "zustand";
import { keepTyped } from "../stores/typed/keepTyped.ts";

interface CurrentProduct {
  /** Another one for each product that the creator goes on to. */
  id: string;
  /** Each entry holds the names of one product, the newest last. */
  renamed: readonly (readonly string[])[];
}

const useCurrentProduct = create<CurrentProduct>(() => ({ id: "", renamed: [] }));
keepTyped("product", useCurrentProduct, (product) => product);

export const currentProductId = () => useCurrentProduct.getState().id;

/** A wizard that was begun for an earlier product begins anew when it opens. */
export const goOnToNextProduct = () =>
  useCurrentProduct.setState({ id: crypto.randomUUID(), renamed: [] });

/** What was made under any of the names is one product's from now on; the last one is new. */
export function joinProductNames(names: readonly string[]): void {
  const isOfIt = (known: readonly string[]) => known.some((name) => names.includes(name));
  useCurrentProduct.setState(({ renamed }) => ({
    renamed: [
      ...renamed.filter((known) => !isOfIt(known)),
      [...renamed.filter(isOfIt).flat(), ...names],
    ],
  }));
}

/** What the product of that name is called today. */
export const productNameNow = (name: string) =>
  useCurrentProduct
    .getState()
    .renamed.find((known) => known.includes(name.trim()))
    ?.at(-1) ?? name.trim();

export const isSameProduct = (name: string, other: string) =>
  productNameNow(name) === productNameNow(other);
