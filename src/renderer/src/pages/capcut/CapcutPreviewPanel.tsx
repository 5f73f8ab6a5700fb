import { Scissors } from "lucide-react";
import { payloadWasKept } from "../../../../shared/capcutPayload.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { formatDuration } from "../../text/format.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Field } from "../../widgets/Field.tsx";
import { Form, FormActions } from "../../widgets/Form.tsx";
import { Note } from "../../widgets/Note.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { TextField } from "../../widgets/TextField.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { useIntoView } from "../../widgets/useIntoView.ts";
import styles from "./CapcutPreviewPanel.module.css";
import type { CapcutPreview } from "./draftPreview.ts";
import type { CreationFailure } from "./useCapcutDrafts.ts";

const NAME_LENGTH = 80;

/** Names the draft, shows what it will hold and has it made. */
export function CapcutPreviewPanel({
  project,
  preview,
  name,
  onName,
  onCreate,
  creating,
  failure,
}: {
  project: Project;
  preview: CapcutPreview;
  name: string;
  onName: (name: string) => void;
  onCreate: () => void;
  creating: boolean;
  /** Of the last creation, which may have been another work's. */
  failure: CreationFailure | null;
}) {
  const { chapters, shots, texts, candidates, durationSec, capped } = preview;
  return (
    <TitledCard
      title="一键生成剪映草稿"
      aside={
        <Badge title={project.title}>
          <span className={styles.work}>{project.title}</span>
        </Badge>
      }
    >
      <div className={styles.columns}>
        <Form onSubmit={() => !creating && onCreate()}>
          <Field
            label="草稿名"
            hint="默认取作品名。草稿会按「每镜头一条文案」写入；未生成分镜时按集正文写入，单次最多 60 条。"
          >
            <TextField
              value={name}
              placeholder={project.title}
              maxLength={NAME_LENGTH}
              onChange={onName}
            />
          </Field>
          <FormActions>
            <Button
              type="submit"
              variant="primary"
              icon={<Scissors />}
              busy={creating}
              busyText="正在创建…"
            >
              生成剪映草稿
            </Button>
            {texts === 0 && <Note>还没有文案：先到「剧本编剧」生成分镜或正文。</Note>}
          </FormActions>
        </Form>
        <dl className={styles.numbers}>
          <Figure label="集 / 话" value={chapters} />
          <Figure label="分镜数" value={shots} />
          <Figure label="文案条数" value={texts} />
          <Figure label="预计时长" value={formatDuration(durationSec)} />
        </dl>
      </div>
      {capped && (
        <Notice tone="warning">
          文案超过 60 条上限，本次只写入前 60 条（{candidates} 条候选）。建议按集分批生成。
        </Notice>
      )}
      {shots === 0 && texts > 0 && (
        <Notice>
          本作品还没有分镜，将按每集正文各写一条文案。要更精细的镜头节奏，请先到「剧本编剧 →
          分镜与出片」生成分镜。
        </Notice>
      )}
      {failure && (
        <FailureNotice
          title={
            failure.projectId === project.id
              ? "草稿创建失败"
              : `草稿创建失败 · 《${failure.projectTitle}》`
          }
          reason={failure.reason}
        />
      )}
    </TitledCard>
  );
}

function Figure({ label, value }: { label: string; value: number | string }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}

function FailureNotice({ title, reason }: { title: string; reason: string }) {
  const box = useIntoView<HTMLDivElement>();
  return (
    <div ref={box} className={styles.failure}>
      <Notice tone="danger" title={title}>
        {reason}
        {payloadWasKept({ error: reason }) && (
          <span>载荷 JSON 已保存到本地 capcut-payloads/ 目录，可对照技能文档在本机手动执行。</span>
        )}
      </Notice>
    </div>
  );
}
