import { create } from "zustand";
import { saveTyped } from "../stores/typed/saveTyped.ts";

/** Another id for each product that the creator goes on to. */
const useCurrentProduct = create(() => ({ id: "" }));
saveTyped("product", useCurrentProduct, ({ id }) => ({ id }));

export const currentProductId = () => useCurrentProduct.getState().id;

/** A wizard that was begun for an earlier product begins anew when it opens. */
export const goOnToNextProduct = () => useCurrentProduct.setState({ id: crypto.randomUUID() });

/** A product is told by its name alone. */
export const isSameProduct = (name: string, other: string) => name.trim() === other.trim();
