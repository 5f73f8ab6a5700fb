import { Badge } from "../../../widgets/Badge.tsx";
import { type RelevanceTier, relevanceClass } from "./topics.ts";

const TIER_TONE = { high: "success", mid: "warning", low: "neutral" } as const satisfies Record<
  RelevanceTier,
  string
>;

export function RelevanceBadge({ relevance, named }: { relevance: number; named?: boolean }) {
  return (
    <Badge soft tone={TIER_TONE[relevanceClass(relevance)]} title={`相关度 ${relevance}`}>
      {named ? `相关度 · ${relevance}` : relevance}
    </Badge>
  );
}
