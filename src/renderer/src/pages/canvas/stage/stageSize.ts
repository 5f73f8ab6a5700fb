import { createStore } from "zustand/vanilla";
import type { Size } from "../../../canvas/geometry.ts";

/** The stage as it is measured; 0 × 0 while it is hidden. */
export const stageSize = createStore<Size>(() => ({ width: 0, height: 0 }));
