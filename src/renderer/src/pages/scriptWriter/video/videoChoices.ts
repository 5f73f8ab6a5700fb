/** The model choice under which the creator types a name. */
export const CUSTOM_MODEL = "__custom__";

export const DOUBAO_RATIOS = ["16:9", "9:16", "1:1", "4:3"] as const;
export const DOUBAO_DURATIONS = [5, 10, 15] as const;

export const GATEWAY_RESOLUTIONS = ["720p", "1080p", "2K"] as const;
export const GATEWAY_DURATIONS = [5, 10, 15] as const;
