import { isRecord } from "../../../shared/isRecord.ts";
import type {
  OfficialItemType,
  OfficialMarketItem,
  OfficialMcpConfig,
} from "../../../shared/types/official.ts";
import { asText } from "../../base/asText.ts";
import { count, flag, rightFields, tags, text, texts } from "../../base/rightFields.ts";

const BLANK: OfficialMarketItem = {
  id: "",
  type: "skill",
  slug: "",
  name: "",
  description: "",
  author: "",
  version: "",
  category: "",
  official: false,
  featured: false,
};

/** An entry of the site's market, as pages can rely on it. */
export function toOfficialItem(entry: Record<string, unknown>): OfficialMarketItem {
  const fields = rightFields<OfficialMarketItem>(entry, {
    id: text,
    // A type that this version doesn't know is passed on, and installed by nobody.
    type: (type) => text(type) as OfficialItemType | undefined,
    slug: text,
    name: text,
    description: text,
    details: text,
    author: text,
    version: text,
    category: text,
    tags,
    official: flag,
    featured: flag,
    installs: count,
    downloads: count,
    publishedAt: text,
    iconUrl: text,
    downloadUrl: text,
    mcpConfig: (config) => (isRecord(config) ? toMcpConfig(config) : undefined),
  });
  return { ...BLANK, ...fields };
}

function toMcpConfig(config: Record<string, unknown>): OfficialMcpConfig {
  return rightFields<OfficialMcpConfig>(config, {
    transport: (transport) => text(transport) as OfficialMcpConfig["transport"],
    command: text,
    args: texts,
    url: text,
    env: (env) =>
      isRecord(env)
        ? Object.fromEntries(Object.entries(env).map(([name, value]) => [name, asText(value)]))
        : undefined,
    usage: text,
  });
}
