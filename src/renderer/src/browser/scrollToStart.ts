/** Brings an element to the top of what scrolls around it; at once for whoever wants no motion. */
export function scrollToStart(element: Element | null): void {
  const isCalm = matchMedia("(prefers-reduced-motion: reduce)").matches;
  element?.scrollIntoView({ behavior: isCalm ? "auto" : "smooth", block: "start" });
}
