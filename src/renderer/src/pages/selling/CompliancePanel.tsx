import { Shield, TriangleAlert } from "lucide-react";
import type { BannedWordCount } from "../../product/adLaw.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Note } from "../../widgets/Note.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { BannedChecklist } from "./BannedChecklist.tsx";
import styles from "./CompliancePanel.module.css";

/** The risky words of script and storyboard. It advises; nothing waits for it. */
export function CompliancePanel({ banned }: { banned: readonly BannedWordCount[] }) {
  const hasHits = banned.length > 0;
  return (
    <TitledCard
      icon={<Shield color={`var(--${hasHits ? "danger" : "success"})`} />}
      title="合规自检"
      aside={
        <Badge soft tone={hasHits ? "warning" : "success"}>
          {hasHits ? "需复核" : "通过"}
        </Badge>
      }
      desc={
        hasHits
          ? `命中 ${banned.length} 类风险词，改写后再发布。`
          : "未命中内置违禁词库；发布前仍建议人工复核。"
      }
    >
      {hasHits ? (
        <>
          <ul className={styles.words}>
            {banned.map(({ word, count, reason }) => (
              <li key={word}>
                <Badge soft tone="danger" title={reason}>
                  {word}×{count}
                </Badge>
              </li>
            ))}
          </ul>
          <ul className={styles.reasons}>
            {banned.map(({ word, reason }) => (
              <li key={word}>
                <Note tone="warning" icon={<TriangleAlert aria-hidden />}>
                  「{word}」：{reason}
                </Note>
              </li>
            ))}
          </ul>
        </>
      ) : (
        <Note tone="success" icon={<Shield aria-hidden />}>
          脚本与分镜里没有出现内置违禁词。字幕、口播与商品页仍要保证价格、功效表述一致。
        </Note>
      )}
      <details className={styles.all}>
        <summary>查看完整自检清单</summary>
        <BannedChecklist />
      </details>
    </TitledCard>
  );
}
