import { ArrowLeft, Film, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { CutOffNote } from "../../studio/CutOffNote.tsx";
import { ReplyAwaited } from "../../studio/ReplyAwaited.tsx";
import { comeSoFar } from "../../studio/reply.ts";
import { StopButton } from "../../studio/StopButton.tsx";
import { StudioError } from "../../studio/StudioError.tsx";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { WholeReply } from "../../studio/WholeReply.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { Notice } from "../../widgets/Notice.tsx";
import { Section } from "../../widgets/Section.tsx";
import styles from "./BoardPanel.module.css";

interface BoardPanelProps {
  title: string;
  desc: string;
  badges: readonly string[];
  /** The words of the button that leads back. */
  back: string;
  onBack: () => void;
  board: SessionPromptHandle;
  onWrite: () => void;
  /** Stands there while the storyboard is written again. */
  awaited: string;
  facts: readonly (readonly [label: string, value: string])[];
  /** Stands above the reply where no shot was found in it. */
  unread: string;
  /** The shots, or nothing where none was found. */
  shots: ReactNode;
  /** Below them: the way out. */
  children: ReactNode;
}

/** A wizard's last step: the storyboard as shots, or as the model wrote it. */
export function BoardPanel({
  title,
  desc,
  badges,
  back,
  onBack,
  board,
  onWrite,
  awaited,
  facts,
  unread,
  shots,
  children,
}: BoardPanelProps) {
  const { isRunning, text, error, reply } = board;
  return (
    <Section
      title={
        <span className={styles.title}>
          <Film aria-hidden /> {title}
        </span>
      }
      aside={badges.map((badge) => <Badge key={badge}>{badge}</Badge>)}
      desc={desc}
      action={
        <>
          <Button size="sm" icon={<ArrowLeft />} onClick={onBack}>
            {back}
          </Button>
          <StopButton size="sm" prompt={board} />
          <Button size="sm" icon={<RotateCw />} disabled={isRunning} onClick={onWrite}>
            重新拆分镜
          </Button>
        </>
      }
    >
      <dl className={styles.facts}>
        {facts.map(([label, value]) => (
          <div key={label}>
            <dt>{label}</dt>
            <dd title={value}>{value}</dd>
          </div>
        ))}
      </dl>
      {error && <StudioError message={error} onRetry={onWrite} />}
      {isRunning ? (
        <ReplyAwaited label={`${awaited} ${comeSoFar(text)}`} groups={[[92, 84, 70]]} />
      ) : (
        <>
          {reply?.cutOff && <CutOffNote />}
          {shots || <RawReply note={unread} text={reply?.text ?? ""} />}
          {shots && reply && <WholeReply text={reply.text} />}
        </>
      )}
      {children}
    </Section>
  );
}

/** A reply that the wizard can't read, whole. */
export function RawReply({ note, text }: { note: string; text: string }) {
  return (
    <>
      <Notice tone="warning">{note}</Notice>
      <Markdown text={text} keepLines />
    </>
  );
}
