import { Markdown } from "../widgets/Markdown.tsx";
import { useFollowText } from "../widgets/useFollowEnd.ts";

/** A reply while it is written: its newest words stay in sight until the reader scrolls up. */
export function GrowingReply({ text }: { text: string }) {
  return (
    <div ref={useFollowText<HTMLDivElement>(text)}>
      <Markdown text={text} keepLines growing />
    </div>
  );
}
