import { create } from "zustand";
import { saveTyped } from "../stores/typed/saveTyped.ts";

interface CurrentProduct {
  /** Another one for each product that the creator goes on to. */
  id: string;
  /** Each entry holds the names of one product, the newest last. Its videos are looked for under all. */
  renamed: readonly (readonly string[])[];
}

const useCurrentProduct = create<CurrentProduct>(() => ({ id: "", renamed: [] }));
saveTyped("product", useCurrentProduct, (product) => product);

export const currentProductId = () => useCurrentProduct.getState().id;

/** A wizard that was begun for an earlier product begins anew when it opens. */
export const goOnToNextProduct = () => useCurrentProduct.setState({ id: crypto.randomUUID() });

/** What was made under any of the names is one product's from now on; the last one is new. */
export function joinProductNames(names: readonly string[]): void {
  const isNamed = (name: string) => names.includes(name);
  useCurrentProduct.setState(({ renamed }) => {
    const known = renamed.filter((product) => product.some(isNamed));
    const earlier = known.flat().filter((name) => !isNamed(name));
    const others = renamed.filter((product) => !known.includes(product));
    return { renamed: [...others, [...earlier, ...names]] };
  });
}

/** What the product of that name is called today. */
export const productNameNow = (name: string) =>
  useCurrentProduct
    .getState()
    .renamed.find((known) => known.includes(name.trim()))
    ?.at(-1) ?? name.trim();

export const isSameProduct = (name: string, other: string) =>
  productNameNow(name) === productNameNow(other);

/** A text in which the product's old name gives way to its new one. */
export function withNewName(text: string, name: string, newName: string): string {
  // A single character stands in too many other words.
  if ([...name].length < 2 || !newName) return text;
  const placeInNew = newName.indexOf(name);
  return text.replaceAll(name, (_, start: number) => {
    const end = start + name.length;
    const isNew = placeInNew >= 0 && text.startsWith(newName, start - placeInNew);
    // "Ink" is no part of "Inkwell".
    const isInWord = [start, end].some((edge) => /^\w\w$/.test(text.slice(edge - 1, edge + 1)));
    return isNew || isInWord ? name : newName;
  });
}
