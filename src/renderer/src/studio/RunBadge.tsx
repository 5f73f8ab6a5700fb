import { Badge } from "../widgets/Badge.tsx";
import type { Tone } from "../widgets/tone.ts";
import type { PromptState } from "./promptRun.ts";

type RunStatus = PromptState["status"];

const TONES: Record<RunStatus, Tone> = {
  idle: "neutral",
  running: "primary",
  done: "success",
  error: "danger",
};

/** How a page's run stands, in the page's own words. */
export function RunBadge({
  status,
  texts,
}: {
  status: RunStatus;
  texts: Readonly<Record<RunStatus, string>>;
}) {
  return (
    <Badge soft tone={TONES[status]}>
      {texts[status]}
    </Badge>
  );
}
