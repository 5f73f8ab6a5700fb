import { ArrowLeft, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { CutOffNote } from "../../studio/CutOffNote.tsx";
import { GrowingReply } from "../../studio/GrowingReply.tsx";
import { ReplyAwaited } from "../../studio/ReplyAwaited.tsx";
import { RunBadge } from "../../studio/RunBadge.tsx";
import { StopButton } from "../../studio/StopButton.tsx";
import { StudioError } from "../../studio/StudioError.tsx";
import { useReplyInView } from "../../studio/useReplyInView.ts";
import type { SessionPromptHandle } from "../../studio/useSessionPrompt.ts";
import { Button } from "../../widgets/Button.tsx";
import { Section } from "../../widgets/Section.tsx";

const STATUS_TEXT = { idle: "等待", running: "生成中", done: "已生成", error: "失败" } as const;

interface ReplyPanelProps {
  title: string;
  desc: string;
  prompt: SessionPromptHandle;
  /** A run goes on that needs what is shown here. */
  isLocked: boolean;
  /** The words of the button that leads back. */
  back: string;
  onBack: () => void;
  onWrite: () => void;
  /** Stands there until the first words come. */
  awaited: string;
  /** Above the reply, whatever its state. */
  head?: ReactNode;
  /** The newest whole reply; a run that fails gives it back. */
  children: ReactNode;
}

/** A wizard's second step: what the model wrote, as it comes and as the wizard reads it. */
export function ReplyPanel({
  title,
  desc,
  prompt,
  isLocked,
  back,
  onBack,
  onWrite,
  awaited,
  head,
  children,
}: ReplyPanelProps) {
  const { status, text, error, isRunning, reply } = prompt;
  return (
    <div ref={useReplyInView(reply)}>
      <Section
        title={title}
        aside={<RunBadge status={status} texts={STATUS_TEXT} />}
        desc={desc}
        action={
          <>
            <Button size="sm" icon={<ArrowLeft />} disabled={isLocked} onClick={onBack}>
              {back}
            </Button>
            <StopButton size="sm" prompt={prompt} />
            <Button size="sm" icon={<RotateCw />} disabled={isLocked} onClick={onWrite}>
              重新生成
            </Button>
          </>
        }
      >
        {head}
        {error && <StudioError message={error} onRetry={onWrite} />}
        {isRunning && !text && <ReplyAwaited label={awaited} groups={[[28], [92, 84], [70]]} />}
        {isRunning && text && <GrowingReply text={text} />}
        {!isRunning && reply && (
          <>
            {reply.cutOff && <CutOffNote />}
            {children}
          </>
        )}
      </Section>
    </div>
  );
}
