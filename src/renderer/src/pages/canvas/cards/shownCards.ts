import { createStore } from "zustand/vanilla";

/** The nodes whose cards are there as elements; all others in view are drawn on the ground. */
export const shownCards = createStore<{ ids: ReadonlySet<string> }>(() => ({ ids: new Set() }));
