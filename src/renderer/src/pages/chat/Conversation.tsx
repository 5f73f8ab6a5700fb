/*
 * Shows the selected session: an empty box while its content is unknown, a welcome where nothing
 * has been said, otherwise the messages followed by the cards of its pipeline runs. The stream
 * combines two stores, the sessions for messages and the awaited reply, and the pipelines for the
 * runs. It also prepares the retry, which sends the creator's last message again and is offered on
 * the last bubble only.
 */
import { useRef } from "react";
import { useShallow } from "zustand/react/shallow";
import { BRAND } from "../../../../shared/brand.ts";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { usePipelines } from "../../stores/pipelines/pipelines.ts";
import {
  isListUnknown,
  type ListedSession,
  type ShownMessage,
  useSessions,
} from "../../stores/sessions/sessions.ts";
import { useFollowEnd } from "../../widgets/useFollowEnd.ts";
import { useLongListFromEnd } from "../../widgets/useLongList.ts";
import styles from "./Conversation.module.css";
import { MessageBubble, ThinkingRow } from "./MessageBubble.tsx";
import { PipelineCard } from "./PipelineCard.tsx";
import { sendAndTell } from "./sendAndTell.ts";

/**
 * The most cards shown below one conversation; of five runs the last three in the store's order
 * remain.
 */
const RUNS_SHOWN = 3;

export function Conversation({ session }: { session: ListedSession | undefined }) {
  const isUnknown = useSessions(isListUnknown);
  // While the list is unknown the box stays blank, so the welcome doesn't flash up before a
  // session that is about to appear. The same goes for messages not loaded yet below.
  if (!session) return isUnknown ? <div className={styles.box} /> : <Welcome />;
  const { messages } = session;
  if (!messages) return <div className={styles.box} />;
  return messages.length === 0 ? <Welcome /> : <Stream session={session} messages={messages} />;
}

/** Before the first message, with which a session begins where there is none. */
function Welcome() {
  return (
    <div className={styles.box}>
      <div className={styles.welcome}>
        <p className={styles.eyebrow}>{BRAND.nameZh} · 创作 Agent</p>
        <h2>{BRAND.slogan}</h2>
        <p className={styles.english} lang="en">
          {BRAND.sloganEn}
        </p>
        <p className={styles.hint}>
          输入「/」唤起技能；也可以直接上传附件（剧本、设定、参考文档）让 Agent 一起读。
        </p>
        <p className={styles.hint}>
          要生成作品的大纲与章节，请打开作品，到「{PAGE_LABEL.workbench}」里进行。
        </p>
      </div>
    </div>
  );
}

function Stream({ session, messages }: { session: ListedSession; messages: ShownMessage[] }) {
  const awaited = useSessions((state) => state.awaited);
  // The selector builds a new array each time. Without the shallow comparison each result would
  // count as a change and the component would render again and again.
  const runs = usePipelines(
    useShallow((state) =>
      Object.values(state.running)
        .filter(({ sessionId }) => sessionId === session.id)
        .slice(-RUNS_SHOWN),
    ),
  );
  const box = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  // Grows by one with each message the creator sends, but not with a reply, so useFollowEnd can
  // tell the two apart.
  const ownMessages = messages.filter(({ role }) => role === "user").length;
  useFollowEnd(box, content, ownMessages);

  const drawn = useLongListFromEnd(messages);
  const last = messages.at(-1);
  const asked = messages.findLast(({ role }) => role === "user");
  // Undefined while any reply is awaited, which takes the retry away until another message may be
  // sent. A message that carries firstTry passes on that id instead of its own.
  const sendAgain =
    asked && !awaited
      ? () => void sendAndTell(asked.content, asked.firstTry ?? asked.id)
      : undefined;
  return (
    // Read out piece by piece nobody could follow a reply: what has happened is said once (sendAndTell).
    <div ref={box} className={styles.box} role="log" aria-live="off" aria-label="对话">
      <div ref={content} className={styles.stream}>
        {drawn.map((msg) => (
          <MessageBubble key={msg.id} msg={msg} onRetry={msg === last ? sendAgain : undefined} />
        ))}
        {runs.map((run) => (
          <PipelineCard key={run.requestId} run={run} />
        ))}
        {awaited?.sessionId === session.id && last?.role === "user" && (
          // A run's card tells of its own waiting.
          <ThinkingRow hasRun={runs.some(({ done }) => !done)} />
        )}
      </div>
    </div>
  );
}
