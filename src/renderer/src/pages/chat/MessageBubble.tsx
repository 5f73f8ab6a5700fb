/*
 * Draws one message of a conversation: the creator's own as plain text with its command, the
 * agent's as Markdown with whatever went wrong below it. A reply can be growing, failed, cut off
 * or stopped, and these states decide which notes and which retry button appear. The waiting row
 * shares its frame and dots with the replies, so it looks like a reply that has not begun.
 */
import { CircleStop, RotateCw, Scissors, TriangleAlert } from "lucide-react";
import { memo, type ReactNode } from "react";
import { BRAND } from "../../../../shared/brand.ts";
import { HISTORY_REFUSED } from "../../../../shared/chatMessages.ts";
import type { ShownMessage } from "../../stores/sessions/sessions.ts";
import { RemedyButton } from "../../studio/RemedyButton.tsx";
import { StillAwaited } from "../../studio/StillAwaited.tsx";
import { Avatar } from "../../widgets/Avatar.tsx";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { Markdown } from "../../widgets/Markdown.tsx";
import { clockTime } from "./clockTime.ts";
import styles from "./MessageBubble.module.css";

/**
 * Memoized because a growing reply changes the list again and again; bubbles whose message object
 * and onRetry are unchanged are not drawn anew.
 */
export const MessageBubble = memo(function MessageBubble({
  msg,
  onRetry,
}: {
  msg: ShownMessage;
  /** Only for the reply at the end. */
  onRetry?: () => void;
}) {
  if (msg.role === "user") {
    return (
      <article className={styles.own} aria-label="我的消息">
        {msg.command && (
          <Badge tone="gold" soft>
            {msg.command}
          </Badge>
        )}
        <p>{msg.content}</p>
      </article>
    );
  }
  // A failure before the first word stands in both places.
  const said = msg.content === msg.error ? "" : msg.content;
  // With no words yet, a growing reply shows the dots. An error goes into the failure box unless
  // the reply was stopped; then its text stands in the quieter line below, along with the retry.
  // The hint to continue needs some text that can be continued.
  return (
    <AgentRow note={clockTime(msg.createdAt)}>
      {said ? (
        <Markdown text={said} keepLines growing={msg.growing} />
      ) : (
        msg.growing && <TypingDots />
      )}
      {msg.error && !msg.stopped && <Failure msg={msg} onRetry={onRetry} />}
      {msg.lacksHistory && <p className={styles.cutOff}>{HISTORY_REFUSED}</p>}
      {(msg.cutOff || msg.stopped) && (
        <p className={styles.cutOff}>
          {msg.stopped ? <CircleStop size={14} aria-hidden /> : <Scissors size={14} aria-hidden />}
          {msg.error ?? "回复还没写完，到这里中断。"}
          {said && "发送「继续」可以让它接着写。"}
          {msg.stopped && onRetry && <RetryButton onRetry={onRetry} />}
        </p>
      )}
    </AgentRow>
  );
});

/**
 * RemedyButton gets the error text itself and not a code. The retry is missing when onRetry is,
 * for instance in an older reply.
 */
function Failure({ msg, onRetry }: { msg: ShownMessage; onRetry?: () => void }) {
  return (
    <div className={styles.error}>
      <TriangleAlert size={16} aria-hidden />
      <p>{msg.error}</p>
      <RemedyButton message={msg.error} />
      {onRetry && <RetryButton onRetry={onRetry} />}
    </div>
  );
}

function RetryButton({ onRetry }: { onRetry: () => void }) {
  return (
    <Button size="sm" icon={<RotateCw />} title="再发一次上面的消息" onClick={onRetry}>
      重试
    </Button>
  );
}

/**
 * While an unfinished run has its own card, only the dots are shown here, so that the waiting
 * isn't explained twice.
 */
export function ThinkingRow({ hasRun }: { hasRun: boolean }) {
  return (
    <AgentRow note="正在思考">
      <TypingDots />
      {!hasRun && <StillAwaited className={styles.cutOff} />}
    </AgentRow>
  );
}

function AgentRow({ note, children }: { note: string; children: ReactNode }) {
  return (
    <article className={styles.agent}>
      <Avatar name={BRAND.nameZh} />
      <div className={styles.reply}>
        <p className={styles.meta}>
          <b>{BRAND.nameZh} Agent</b>
          {note}
        </p>
        {children}
      </div>
    </article>
  );
}

function TypingDots() {
  return (
    <span className={styles.dots} role="img" aria-label="正在生成">
      <i />
      <i />
      <i />
    </span>
  );
}
