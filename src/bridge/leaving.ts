/**
 * The page's event for "this page is going now, send your last changes". It doesn't come while the
 * creator is asked whether to leave, nor for a navigation that is refused.
 */
export const PAGE_LEAVES = "pageleaves";

/** A page that is going has half a second for "pagehide", but all the time it needs before that. */
export function tellWhenLeaving(): void {
  let isTold = false;
  const tell = () => dispatchEvent(new Event(PAGE_LEAVES));

  addEventListener("beforeunload", (event) => {
    if (!event.isTrusted) return;
    // The page's listeners hear an event of ours instead, which tells what they all decided.
    event.stopImmediatePropagation();
    const wantsQuestion = !dispatchEvent(new Event("beforeunload", { cancelable: true }));
    if (wantsQuestion) event.preventDefault();
    // The engine asks nobody who hasn't touched the page.
    isTold = !(wantsQuestion && navigator.userActivation.hasBeenActive);
    if (isTold) tell();
  });
  addEventListener("pagehide", () => {
    if (!isTold) tell();
  });
}
