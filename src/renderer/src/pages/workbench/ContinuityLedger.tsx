import { ScrollText } from "lucide-react";
import type { ContinuityEntry } from "../../../../shared/types/project.ts";
import type { Ledger } from "../../../../shared/work/continuity.ts";
import type { Tone } from "../../widgets/tone.ts";
import styles from "./ContinuityLedger.module.css";

const ITEMS_SHOWN = 6;

export function ContinuityLedger({ open, closed }: Ledger) {
  return (
    <section className={styles.ledger}>
      <h3>
        <ScrollText size={15} aria-hidden />
        连贯性台账
      </h3>
      {open.length + closed.length === 0 ? (
        <p className={styles.faint}>尚无台账记录，写好一章后点「本章摘要」登记。</p>
      ) : (
        <>
          <LedgerGroup title="未回收伏笔" tone="gold" items={open} />
          <LedgerGroup title="已回收" tone="success" items={closed} />
        </>
      )}
    </section>
  );
}

function LedgerGroup({
  title,
  tone,
  items,
}: {
  title: string;
  tone: Tone;
  items: readonly ContinuityEntry[];
}) {
  return (
    <div className={styles.group} data-tone={tone}>
      <h4>
        {title} · {items.length}
      </h4>
      {items.length === 0 && <p className={styles.faint}>（无）</p>}
      {items.slice(0, ITEMS_SHOWN).map(({ id, description, chapterRef, resolvedAt }) => (
        <div key={id} className={styles.entry}>
          <p title={description}>{description}</p>
          <small>
            登记于 {chapterRef}
            {resolvedAt && ` · 回收于 ${resolvedAt}`}
          </small>
        </div>
      ))}
      {items.length > ITEMS_SHOWN && <p className={styles.faint}>…共 {items.length} 条</p>}
    </div>
  );
}
