export type SkillSource = "local" | "installed" | "builtin";

export interface SkillManifest {
  /** The skill folder's name. */
  id: string;
  namespace: string;
  name: string;
  description: string;
  version: string;
  source: SkillSource;
  path: string;
  enabled: boolean;
  /** Only the beginning of its text reaches the model. */
  isLong?: boolean;
  /** Every key and value of the front matter. */
  raw: Record<string, string>;
}

export interface SkillReadResult {
  skillMd: string;
}

export interface SkillSearchHit {
  name: string;
  namespace: string;
  /** "@namespace/slug" */
  fullName: string;
  description: string;
  version: string;
  installed: boolean;
}

export interface MarketSearchQuery {
  keyword?: string;
  category?: string;
  page?: number;
  pageSize?: number;
  sortBy?: string;
}

export interface MarketSearchResult {
  hits: SkillSearchHit[];
  total: number;
  hasMore: boolean;
}

/** Passed on as the market sends it, so any field may be missing. */
export interface MarketSkillDetail {
  slug?: string;
  name?: string;
  namespace?: string;
  version?: string;
  installed?: boolean;
  description?: string;
  tags?: string[];
  category?: string;
  downloads?: number;
  stars?: number;
  updatedAt?: string;
  /** Markdown. */
  readme?: string;
}

export interface MarketInstallRequest {
  slug: string;
  namespace?: string;
}

export interface SkillInstallResult {
  ok: boolean;
  message: string;
}
