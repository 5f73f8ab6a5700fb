/** Outside projects that the studio's texts name. */
export const REFERENCE_WORKFLOW =
  "https://github.com/search?q=ai-promo-video-maker&type=repositories";
export const CLIPFORGE_URL = "https://github.com/search?q=clipforge&type=repositories";
