import { splitBannedSegments } from "./adLaw.ts";
import styles from "./BannedText.module.css";

/** A text with its risky words marked; the reason shows under the pointer. */
export function BannedText({ text }: { text: string }) {
  let start = 0;
  return splitBannedSegments(text).map((segment) => {
    const key = start;
    start += segment.text.length;
    return segment.hit ? (
      <mark key={key} className={styles.hit} title={segment.hit.reason}>
        {segment.text}
      </mark>
    ) : (
      segment.text
    );
  });
}
