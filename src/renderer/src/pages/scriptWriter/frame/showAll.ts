/** As the `ref` of a box: it comes into view when it appears, and moves nothing when it is there already. */
export function showAll(box: HTMLElement | null): void {
  box?.scrollIntoView({ block: "nearest" });
}
