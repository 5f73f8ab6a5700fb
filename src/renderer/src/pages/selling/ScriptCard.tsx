import { BannedText } from "../../product/BannedText.tsx";
import { Card } from "../../widgets/Card.tsx";
import styles from "./ScriptCard.module.css";
import type { SellingScript } from "./script.ts";

/** The script as it will be seen and heard, its risky words marked. */
export function ScriptCard({ script }: { script: SellingScript }) {
  const { hook, points, voiceover, subtitles, cta, compliance } = script;
  return (
    <Card>
      <dl className={styles.script}>
        <div>
          <dt>3 秒钩子</dt>
          <dd className={styles.hook}>
            <BannedText text={hook || "—"} />
          </dd>
        </div>
        <div>
          <dt>卖点</dt>
          <dd>
            {points.length > 0 ? (
              <ol className={styles.points}>
                <TextItems texts={points} />
              </ol>
            ) : (
              "（模型未给出卖点段落）"
            )}
          </dd>
        </div>
        <div>
          <dt>逐句口播</dt>
          <dd className={voiceover && styles.spoken}>
            <BannedText text={voiceover || "（模型未给出逐句口播）"} />
          </dd>
        </div>
        <div>
          <dt>字幕</dt>
          <dd>
            {subtitles.length > 0 ? (
              <ul className={styles.subtitles}>
                <TextItems texts={subtitles} />
              </ul>
            ) : (
              "（模型未给出字幕）"
            )}
          </dd>
        </div>
        <div>
          <dt>CTA</dt>
          <dd>
            <BannedText text={cta || "—"} />
          </dd>
        </div>
        {compliance && (
          <div>
            <dt>模型提示的合规风险</dt>
            <dd className={styles.faint}>{compliance}</dd>
          </div>
        )}
      </dl>
    </Card>
  );
}

function TextItems({ texts }: { texts: readonly string[] }) {
  return texts.map((text, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: texts may repeat, and the list comes whole
    <li key={place}>
      <BannedText text={text} />
    </li>
  ));
}
