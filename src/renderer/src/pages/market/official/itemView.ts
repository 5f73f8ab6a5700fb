/*
 * Turns fields of an official item into the tags, date and byline to show, with fallbacks for
 * missing values.
 */
import type { OfficialMarketItem } from "../../../../../shared/types/official.ts";
import { localDate } from "../../../text/format.ts";

/** An item's tags but for those that other badges show already. */
export function displayTags({ tags = [], category, type }: OfficialMarketItem): string[] {
  // The category must match exactly, while "MCP" is matched without regard to case or outer
  // spaces, and only on MCP items.
  return tags.filter(
    (tag) => tag !== category && !(type === "mcp" && tag.trim().toUpperCase() === "MCP"),
  );
}

export function fmtDate(iso = ""): string {
  return localDate(iso) || "—";
}

export function bylineOf({ author, version }: OfficialMarketItem): string {
  return `${author || "砚羽官方"} · v${version}`;
}
