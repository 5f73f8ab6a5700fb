import { version } from "../../package.json";

const SITE_HOST = "inkwren.example";
const GATEWAY_HOST = "gateway.inkwren.example";

export const BRAND = {
  nameZh: "砚羽",
  nameEn: "Inkwren",
  productName: "砚羽 Inkwren",
  slogan: "一方砚，一支羽，写尽长篇",
  sloganEn: "Where long stories take wing",
  version,
  siteUrl: `https://${SITE_HOST}`,
  gatewayUrl: `http://${GATEWAY_HOST}`,
} as const;

export const DEFAULT_UPDATE_FEED = `${BRAND.siteUrl}/api/updates/latest.json`;
export const DEFAULT_STYLE_FEED = `${BRAND.siteUrl}/api/styles`;

/** Where the gateway answers over a secure connection: the base of the default channel. */
export const GATEWAY_SECURE_URL = `https://${GATEWAY_HOST}`;

/** How every full API key of the gateway begins. */
export const GATEWAY_KEY_PREFIX = "sk-";

/** Where CapCut drafts are made unless the creator names another service. */
export const CAPCUT_DRAFT_HOST = `capcut.${SITE_HOST}`;
export const CAPCUT_DRAFT_SERVICE = `https://${CAPCUT_DRAFT_HOST}`;

export const CAPCUT_DOCS = `${CAPCUT_DRAFT_SERVICE}/docs`;
