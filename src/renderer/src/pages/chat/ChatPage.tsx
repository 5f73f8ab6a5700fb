import { useEachFrame } from "../../browser/useEachFrame.ts";
import { isListUnknown, useSessions } from "../../stores/sessions/sessions.ts";
import { PageFrame } from "../../widgets/PageFrame.tsx";
import { PageHeader } from "../../widgets/PageHeader.tsx";
import styles from "./ChatPage.module.css";
import { Composer } from "./Composer.tsx";
import { Conversation } from "./Conversation.tsx";

export default function ChatPage() {
  const session = useEachFrame(useSessions, ({ sessions, activeId }) =>
    sessions.find(({ id }) => id === activeId),
  );
  const isUnknown = useSessions(isListUnknown);
  // Until they are read there may be some.
  const hasMessages = session && session.messages?.length !== 0;
  return (
    <PageFrame
      fill
      className={styles.chat}
      header={
        <PageHeader
          eyebrow="会话"
          title={session?.title ?? (isUnknown ? "…" : "新会话")}
          actions={
            session?.messages && (
              <span className={styles.count}>对话 · {session.messages.length} 条消息</span>
            )
          }
        />
      }
    >
      <Conversation key={session?.id} session={session} />
      <Composer
        isReady={!isUnknown}
        emptySession={isUnknown || hasMessages ? undefined : (session?.id ?? "new")}
      />
    </PageFrame>
  );
}
