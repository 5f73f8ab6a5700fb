/*
 * Holds the message being written, with its attachments, and the controls that send it or stop a
 * reply. Text and files live in two stores outside the component: rendering subscribes to them,
 * while handlers that have waited for something read them afresh with getState. Typing passes
 * through the functions of draft.ts, which also move the command palette between its states, and
 * picked files pass through attachments.ts, which caps their number and length. Sending first
 * makes sure that a session is selected, then joins text and files into one message, empties both
 * stores and hands the message to sendAndTell. While a reply is awaited, in this session or
 * another, nothing is sent.
 */
import { CircleStop, FileText, Paperclip, SendHorizontal, X } from "lucide-react";
import { type ChangeEvent, type KeyboardEvent, memo, useEffect, useRef, useState } from "react";
import { create } from "zustand";
import { calledSkill, skillCall } from "../../../../shared/calledSkill.ts";
import { LONG_SKILL } from "../../../../shared/longSkill.ts";
import { ConnectChannel } from "../../pickers/ConnectChannel.tsx";
import { ModelSelect } from "../../pickers/ModelSelect.tsx";
import { useSessions } from "../../stores/sessions/sessions.ts";
import { useSettings } from "../../stores/settings/settings.ts";
import { useSkills } from "../../stores/skills/skills.ts";
import { saveTyped } from "../../stores/typed/saveTyped.ts";
import { onSkillsChanged, useToast } from "../../stores/ui/ui.ts";
import { Button } from "../../widgets/Button.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { TextArea } from "../../widgets/TextField.tsx";
import { useDismiss } from "../../widgets/useDismiss.ts";
import {
  type Attachment,
  buildMessage,
  leftOut,
  MOST_FILES,
  readPickedFiles,
  sentLengths,
  sizeLabel,
  withAttachments,
} from "./attachments.ts";
import { CommandPalette } from "./CommandPalette.tsx";
import styles from "./Composer.module.css";
import { type Draft, EMPTY_DRAFT, edited, keyAction, withoutPalette, withSkill } from "./draft.ts";
import { sendAndTell } from "./sendAndTell.ts";

// Both outlive the page: whoever looks something up elsewhere finds the message again.
const useDraft = create<Draft>(() => EMPTY_DRAFT);
const useAttachments = create<{ attachments: Attachment[] }>(() => ({ attachments: [] }));
/**
 * A draft without text is saved as an empty object, so a palette state alone is not kept. The
 * returned value goes to the text area as savedBy.
 */
const typedMessage = saveTyped("message", useDraft, (draft) => (draft.text ? draft : {}));
saveTyped("attachments", useAttachments, (now) => (now.attachments.length > 0 ? now : {}));
const setDraft = useDraft.setState;

export const Composer = memo(function Composer({
  isReady,
  emptySession,
}: {
  /** Whether it is known which session the message goes to. */
  isReady: boolean;
  /** The id of the selected session while nothing was said in it; "new" where there is none. */
  emptySession: string | undefined;
}) {
  const awaited = useSessions((state) => state.awaited);
  // Without an awaited reply this compares undefined with activeId, which is null when no session
  // is selected, so the strict comparison stays false.
  const isAwaitedHere = useSessions(({ activeId }) => awaited?.sessionId === activeId);
  const writing = useSessions(
    ({ sessions }) => sessions.find(({ id }) => id === awaited?.sessionId)?.title,
  );
  // Set only while a session other than the selected one is being answered; it is shown beside the
  // buttons and also given to the send button as the reason why it can't send.
  const elsewhere = !isAwaitedHere && writing && `「${writing}」正在回复，写完后才能发送`;
  const { stop, create: createSession } = useSessions.getState();
  const [isBeginning, setIsBeginning] = useState(false);
  const chooseModel = useSettings((state) => state.chooseModel);
  const { local: skills, loadLocal } = useSkills();
  const toast = useToast();
  const draft = useDraft();
  const { attachments } = useAttachments();
  const box = useRef<HTMLDivElement>(null);
  const textBox = useRef<HTMLTextAreaElement>(null);
  const picker = useRef<HTMLInputElement>(null);
  const isPaletteOpen = draft.palette === "open";
  const closePalette = () => setDraft(withoutPalette);
  useDismiss(isPaletteOpen, closePalette, box);

  // Skills are loaded on mounting and again at each change reported. What onSkillsChanged returns
  // is handed to React as the cleanup of this effect.
  useEffect(() => {
    void loadLocal(true);
    return onSkillsChanged(() => void loadLocal(true));
  }, [loadLocal]);

  // The dependency is the id and not a flag, so going from one empty session to another puts the
  // cursor into the field again. A session with messages gives undefined and leaves the focus
  // where it is.
  useEffect(() => {
    if (emptySession) textBox.current?.focus();
  }, [emptySession]);

  const text = draft.text.trim();
  const skill = calledSkill(text, skills);
  // One number for each attachment, in the same order, so the list below can look them up by
  // place. It is worked out from the trimmed text, as that is what will be sent.
  const sent = sentLengths(text, attachments);
  // Kept apart from isSendable because the button treats them differently: this one disables it,
  // whereas a missing text or a reply in another session is given as a reason.
  const canSend = isReady && !isBeginning;
  // Attachments alone are enough: an empty text with one file can be sent, a text of nothing but
  // spaces without a file can't.
  const isSendable = canSend && !awaited && (text !== "" || attachments.length > 0);

  async function sendNow() {
    // Enter calls this without going through the button, so the conditions have to be checked here
    // as well.
    if (!isSendable) return;
    // The message stays in its field until there is a session for it.
    if (!useSessions.getState().activeId && !(await beginSession())) return;
    // Read from the stores and not from the render, since creating a session takes time in which
    // the creator may have typed on or changed the attachments.
    const message = buildMessage(
      useDraft.getState().text.trim(),
      useAttachments.getState().attachments,
    );
    // Both stores are emptied as soon as the message is built, without waiting for the reply, so
    // the next message can be written meanwhile.
    setDraft(EMPTY_DRAFT);
    useAttachments.setState({ attachments: [] });
    void sendAndTell(message);
  }

  async function beginSession(): Promise<boolean> {
    // Until the session is there canSend is false, which keeps a second Enter or click from
    // creating another session for the same message.
    setIsBeginning(true);
    const session = await createSession();
    setIsBeginning(false);
    if (!session) toast("会话没有建好，消息还在输入框里，请重试", "error");
    return session !== null;
  }

  function stopReply() {
    // The stop button disappears once nothing is awaited here, so the focus goes to the text field
    // instead of getting lost with it.
    void stop();
    textBox.current?.focus();
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key, shiftKey, nativeEvent } = event;
    const { isComposing } = nativeEvent;
    const action = keyAction({ key, shiftKey, isComposing }, isPaletteOpen);
    // Plain typing, line breaks and Enter during composition are left to the browser. For the
    // other actions its default is prevented, also for "ignore": Enter under the open palette
    // neither sends nor adds a line break.
    if (action === "type") return;
    event.preventDefault();
    if (action === "closePalette") closePalette();
    if (action === "send") void sendNow();
  }

  async function attach({ currentTarget }: ChangeEvent<HTMLInputElement>) {
    // Copied into an array before the input is cleared, because clearing it empties the list of
    // files too.
    const files = [...(currentTarget.files ?? [])];
    // Else the same file can't be picked again.
    currentTarget.value = "";
    try {
      const read = await readPickedFiles(files, (name) =>
        toast(`附件过大（>4MB）：${name}`, "error"),
      );
      // Read after the files, which may take a while: an attachment added or removed in that time
      // counts. The same list goes to both functions below, so what is attached and what is
      // reported as left out agree.
      const attached = useAttachments.getState().attachments;
      useAttachments.setState({ attachments: withAttachments(attached, read) });
      const names = leftOut(attached, read, files).join("、");
      if (names) toast(`一次最多附 ${MOST_FILES} 个文件，没有附上：${names}`, "error");
    } catch (error) {
      console.error("[chat] attachment", error);
      toast("附件没有读出来，请重试", "error");
    }
  }

  async function switchModel(model: string) {
    // The choice is awaited, so the new model is announced only after chooseModel has reported
    // success.
    if (await chooseModel(model)) toast(`已切换模型：${model}`);
    else toast("模型没有切换成功，请重试", "error");
  }

  return (
    <div ref={box} className={styles.composer}>
      {isPaletteOpen && (
        <CommandPalette
          skills={skills.filter(({ enabled }) => enabled)}
          search={draft.text.slice(1)}
          onSearch={(search) => setDraft((now) => edited(now, `/${search}`))}
          onClear={() => setDraft(EMPTY_DRAFT)}
          onPick={(skill) => setDraft(withSkill(skillCall(skill, skills)))}
        />
      )}
      <ConnectChannel className={styles.connect} />
      <div className={styles.card}>
        <TextArea
          savedBy={typedMessage}
          ref={textBox}
          className={styles.text}
          rows={1}
          aria-label="创作指令"
          placeholder="输入创作指令…「/」唤起技能，Enter 发送，Shift+Enter 换行"
          value={draft.text}
          onChange={(value) => setDraft((now) => edited(now, value))}
          onKeyDown={onKeyDown}
        />
        <div className={styles.foot}>
          <ModelSelect size="sm" placeholder="选择文本模型" onChange={switchModel} />
          <div className={styles.actions}>
            {!awaited && (
              <span className={styles.hint}>Enter 发送 · Shift+Enter 换行 · 「/」技能</span>
            )}
            {elsewhere && <span className={styles.elsewhere}>{elsewhere}</span>}
            <IconButton
              icon={<Paperclip />}
              label="上传附件"
              title="上传附件（txt/md/json/csv/代码等文本文件，≤4MB）"
              onClick={() => picker.current?.click()}
            />
            <input ref={picker} type="file" multiple hidden onChange={attach} />
            {isAwaitedHere && (
              <Button icon={<CircleStop />} title="停止生成" onClick={stopReply}>
                停止
              </Button>
            )}
            <Button
              variant="primary"
              icon={<SendHorizontal />}
              busy={isAwaitedHere}
              busyText="生成中"
              disabled={!canSend}
              missing={elsewhere || (!isSendable && "还没有输入内容")}
              onClick={sendNow}
            >
              发送
            </Button>
          </div>
        </div>
        {skill?.isLong && (
          <p className={styles.longSkill}>
            技能「{skill.name}」{LONG_SKILL}。
          </p>
        )}
        {attachments.length > 0 && (
          <ul className={styles.attachments}>
            {attachments.map((attachment, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: one file may be attached twice
              <li key={place}>
                <FileText size={14} aria-hidden />
                <span title={attachment.name}>{attachment.name}</span>
                <small>{sizeLabel(attachment.size)}</small>
                <CutNote text={attachment.text} sent={sent[place] ?? 0} />
                <IconButton
                  size="sm"
                  icon={<X />}
                  label={`移除附件 ${attachment.name}`}
                  onClick={() =>
                    useAttachments.setState({
                      attachments: attachments.filter((a) => a !== attachment),
                    })
                  }
                />
              </li>
            ))}
          </ul>
        )}
      </div>
    </div>
  );
});

/** What isn't read, or not to its end, the creator knows before sending. */
function CutNote({ text, sent }: { text?: string; sent: number }) {
  // No text at all marks a file that was not taken as text. An empty text file has the text "" and
  // gets no note, since 0 of 0 characters are sent.
  if (text === undefined) return <small className={styles.cut}>不是文本，只发送文件名</small>;
  // A text of 30,000 characters that has room for 20,000 gets past this line and is noted with
  // "20,000"; with 0 it is noted as not sent.
  if (sent >= text.length) return null;
  return (
    <small className={styles.cut}>
      {sent > 0 ? `只发送前 ${sent.toLocaleString("en-US")} 字` : "超出总长，不会发送"}
    </small>
  );
}
