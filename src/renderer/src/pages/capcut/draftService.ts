import { CAPCUT_DRAFT_SERVICE } from "../../../../shared/brand.ts";

/** The host of the default draft service, as the page's texts name it. */
export const DEFAULT_HOST = new URL(CAPCUT_DRAFT_SERVICE).host;
