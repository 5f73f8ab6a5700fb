import { AssetFact } from "../../../assets/AssetCard.tsx";
import type { TrackedPipeline } from "../../../stores/pipelines/pipelines.ts";
import { stateText, stateTone } from "../../../stores/pipelines/runTexts.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Card } from "../../../widgets/Card.tsx";
import { ProgressBar } from "../../../widgets/ProgressBar.tsx";
import { Spinner } from "../../../widgets/Spinner.tsx";
import styles from "./ExtractionCard.module.css";

export function ExtractionCard({ run }: { run: TrackedPipeline }) {
  return (
    <Card className={styles.card}>
      <header>
        <Spinner />
        <b>{run.label}</b>
        <Badge tone={stateTone(run)}>
          {stateText(run)} · {run.progress}%
        </Badge>
      </header>
      <ProgressBar value={run.progress} floor={4} label={run.label} />
      {run.detail && <AssetFact>{run.detail}</AssetFact>}
    </Card>
  );
}
