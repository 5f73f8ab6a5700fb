/** Outside projects that the studio's texts name. */
export const PROMO_REFERENCE = "https://github.com/search?q=ai-promo-video-maker&type=repositories";
export const CLIPFORGE_URL = "https://github.com/search?q=clipforge&type=repositories";
