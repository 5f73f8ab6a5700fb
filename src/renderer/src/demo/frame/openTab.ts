import { isWebAddress } from "../../../../shared/isWebAddress.ts";

/** Opens a web address in a tab that knows nothing of this page; any other address is ignored. */
export function openTab(address: string): void {
  if (isWebAddress(address)) window.open(address, "_blank", "noopener,noreferrer");
}
