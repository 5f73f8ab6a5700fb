import { Badge } from "../widgets/Badge.tsx";
import { STATE_TONE } from "../widgets/stateTone.ts";
import type { PromptState } from "./promptRun.ts";

type RunStatus = PromptState["status"];

/** How a page's run stands, in the page's own words. */
export function RunBadge({
  status,
  texts,
}: {
  status: RunStatus;
  texts: Readonly<Record<RunStatus, string>>;
}) {
  return (
    <Badge soft tone={STATE_TONE[status]}>
      {texts[status]}
    </Badge>
  );
}
