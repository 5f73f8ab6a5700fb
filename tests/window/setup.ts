import { build } from "../../scripts/setup.mjs";

/** Before the first window opens: tests run what the sources say now. */
export function setup(): void {
  build();
}
