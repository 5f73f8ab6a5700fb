import { Scissors } from "lucide-react";
import { errorAlone, mayBeMade, payloadWasSaved } from "../../../../shared/capcutFailure.ts";
import { CAPCUT_TEXT_LENGTH, CAPCUT_TEXTS_AT_MOST } from "../../../../shared/capcutTexts.ts";
import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import type { CapcutChoice } from "../../../../shared/types/capcut.ts";
import type { Project } from "../../../../shared/types/project.ts";
import { KeepListsButton } from "../../assets/KeepListsButton.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { NO_SCENES } from "../../stores/projects/projectLabels.ts";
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
import { DraftChoice } from "./DraftChoice.tsx";
import { type CapcutPreview, partRange } from "./draftPreview.ts";
import type { CreationFailure } from "./useCapcutDrafts.ts";

const NAME_LENGTH = 80;

/** Says what goes into the draft and how it is called, shows what it will hold, and has it made. */
export function CapcutPreviewPanel({
  project,
  preview,
  choice,
  onChoose,
  name,
  ownName,
  onName,
  onCreate,
  creating,
  failure,
}: {
  project: Project;
  preview: CapcutPreview;
  choice: CapcutChoice;
  onChoose: (choice: CapcutChoice) => void;
  name: string;
  /** Takes the place of an empty one. */
  ownName: string;
  onName: (name: string) => void;
  onCreate: () => void;
  creating: boolean;
  /** Of the last creation, which may have been another work's. */
  failure: CreationFailure | null;
}) {
  const { chapters, shots, outdated, texts, candidates, durationSec, capped } = preview;
  const { chapterId, part = 1 } = choice;
  const { unit } = PROJECT_KIND_META[project.kind];
  const isNovel = project.kind === "novel";
  const range =
    part === 1 ? `前 ${CAPCUT_TEXTS_AT_MOST} 条` : `第 ${partRange(part, candidates)} 条`;
  return (
    <TitledCard
      title="一键生成剪映草稿"
      aside={
        <Badge title={project.title}>
          <span className={styles.work}>{project.title}</span>
        </Badge>
      }
    >
      <div className={styles.box}>
        <div className={styles.columns}>
          <Form onSubmit={() => !creating && onCreate()}>
            <DraftChoice
              project={project}
              candidates={candidates}
              choice={choice}
              onChoose={onChoose}
            />
            <Field
              label="草稿名"
              hint={`默认取作品名。草稿会按「每镜头一条文案」写入；没有分镜的集写入正文的前 ${CAPCUT_TEXT_LENGTH} 字，单次最多 ${CAPCUT_TEXTS_AT_MOST} 条。`}
            >
              <TextField
                value={name}
                placeholder={ownName}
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
              {texts === 0 && (
                <Note>
                  还没有文案：
                  {isNovel
                    ? `先到「${PAGE_LABEL.workbench}」写正文`
                    : `先到「${PAGE_LABEL.scriptWriter}」生成分镜或正文`}
                  。
                </Note>
              )}
            </FormActions>
          </Form>
          <dl className={styles.numbers}>
            <Figure label="集 / 话" value={chapters} />
            <Figure label="分镜数" value={shots} />
            <Figure label="文案条数" value={texts} />
            <Figure label="预计时长" value={formatDuration(durationSec)} />
          </dl>
        </div>
      </div>
      {capped && (
        <Notice tone="warning">
          文案超过 {CAPCUT_TEXTS_AT_MOST} 条上限，本次只写入{range}（{candidates} 条候选）。
          {chapterId ? "其余的请换一个分段再生成。" : "建议按集分批生成。"}
        </Notice>
      )}
      {outdated.length > 0 && (
        <Notice
          tone="warning"
          action={<KeepListsButton projectId={project.id} chapters={outdated} />}
        >
          {chapterId ? `这一${unit}` : `有 ${outdated.length} ${unit}`}
          的剧本后来改过，镜头还是照旧剧本做的。要照新剧本重做，请先到「{PAGE_LABEL.scriptWriter} →
          分镜与出片」重新生成。
        </Notice>
      )}
      {shots === 0 && texts > 0 && (
        <Notice>
          {chapterId
            ? `这一${unit}还没有分镜，将按正文写一条文案。`
            : "本作品还没有分镜，将按每集正文各写一条文案。"}
          {isNovel
            ? NO_SCENES
            : `要更精细的镜头节奏，请先到「${PAGE_LABEL.scriptWriter} → 分镜与出片」生成分镜`}
          。
        </Notice>
      )}
      {failure && (
        <FailureNotice
          work={failure.projectId === project.id ? "" : ` · 《${failure.projectTitle}》`}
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

function FailureNotice({ work, reason }: { work: string; reason: string }) {
  const box = useIntoView<HTMLDivElement>();
  const isUncertain = mayBeMade({ error: reason });
  return (
    <div ref={box} className={styles.failure}>
      <Notice tone="danger" title={(isUncertain ? "草稿服务没有答复" : "草稿创建失败") + work}>
        {isUncertain ? reason : errorAlone(reason)}
        {!isUncertain && payloadWasSaved({ error: reason }) && (
          <span>
            草稿 JSON 已保存到数据目录的 capcut-payloads 文件夹，可对照技能文档在本机手动执行。
          </span>
        )}
      </Notice>
    </div>
  );
}
