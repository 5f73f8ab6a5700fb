import { ExternalLink, Link, RotateCw, Trash2, TriangleAlert, X } from "lucide-react";
import { useEffect, useState } from "react";
import type { DoubaoVideoTask } from "../../../../../shared/types/doubao.ts";
import { TASK_STATUS_BADGE, TASK_STATUS_TEXT } from "../../../stores/doubao/taskLabels.ts";
import { loadVideoTasks, useVideoTasks, videoPlace } from "../../../stores/doubao/videoTasks.ts";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { TextField } from "../../../widgets/TextField.tsx";
import { labelOf, toneOf } from "../../../widgets/tone.ts";
import { summarizeTasks } from "./taskRules.ts";
import styles from "./VideoTaskList.module.css";
import { openVideo, removeVideoTask, submitBackfill } from "./videoTasks.ts";

const SHOWN_TASKS = 10;

/** The videos asked for in a work, and those that belong to none. */
export function VideoTaskList({ projectId }: { projectId: string }) {
  const tasks = useVideoTasks((state) => state.tasks);
  const [filledId, setFilledId] = useState("");
  const shown = tasks
    .filter((task) => !task.projectId || task.projectId === projectId)
    .slice(0, SHOWN_TASKS);
  const { total, done, pending } = summarizeTasks(shown);
  useEffect(() => void loadVideoTasks(), []);

  return (
    <section className={styles.record}>
      <header>
        <h4>生成记录</h4>
        <span>
          共 {total} · 完成 {done} · 待回填 {pending}
        </span>
        <IconButton size="sm" icon={<RotateCw />} label="刷新任务" onClick={loadVideoTasks} />
      </header>
      {shown.length === 0 && (
        <p className={styles.none}>还没有生成任务。填写提示词后点「生成（豆包免费）」。</p>
      )}
      <ul>
        {shown.map((task) => (
          <TaskItem
            key={task.id}
            task={task}
            isOwn={task.projectId === projectId}
            isFilled={task.id === filledId}
            onFill={(isOpen) => setFilledId(isOpen ? task.id : "")}
          />
        ))}
      </ul>
    </section>
  );
}

function TaskItem({
  task,
  isOwn,
  isFilled,
  onFill,
}: {
  task: DoubaoVideoTask;
  isOwn: boolean;
  isFilled: boolean;
  onFill: (isOpen: boolean) => void;
}) {
  const timeAgo = useTimeAgo();
  const { status, model, ratio, durationSec, prompt, accountId, error } = task;
  const place = videoPlace(task);
  return (
    <li>
      <div className={styles.head}>
        <Badge soft tone={toneOf(TASK_STATUS_BADGE, status)}>
          {labelOf(TASK_STATUS_TEXT, status)}
        </Badge>
        <span>
          {model} · {ratio} · {durationSec}s
        </span>
        <IconButton
          size="sm"
          tone="danger"
          icon={<Trash2 />}
          label="删除任务"
          onClick={() => removeVideoTask(task)}
        />
      </div>
      <p className={styles.prompt} title={prompt}>
        {prompt}
      </p>
      <p className={styles.facts}>
        {timeAgo(task.createdAt)}
        {isOwn && " · 本作品"}
        {accountId && ` · 账号 ${accountId}`}
      </p>
      {status === "error" && error && (
        <Note tone="danger" icon={<TriangleAlert aria-hidden />}>
          {error}
        </Note>
      )}
      {status === "done" && place && (
        <Button
          size="sm"
          variant="quiet"
          className={styles.place}
          icon={<ExternalLink />}
          title={place}
          onClick={() => openVideo(place)}
        >
          {place}
        </Button>
      )}
      {status === "pending" && !isFilled && (
        <Button size="sm" icon={<Link />} onClick={() => onFill(true)}>
          回填视频链接
        </Button>
      )}
      {status === "pending" && isFilled && <Backfill task={task} onClose={() => onFill(false)} />}
    </li>
  );
}

function Backfill({ task, onClose }: { task: DoubaoVideoTask; onClose: () => void }) {
  const [place, setPlace] = useState("");
  const [isSaving, setSaving] = useState(false);

  async function save() {
    if (isSaving) return;
    setSaving(true);
    const isStored = await submitBackfill(task, place);
    setSaving(false);
    if (isStored) onClose();
  }

  return (
    <form
      className={styles.backfill}
      onSubmit={(event) => {
        event.preventDefault();
        void save();
      }}
    >
      <TextField
        autoFocus
        aria-label="视频链接或本地路径"
        placeholder="粘贴视频链接（https://… 或本地路径）"
        value={place}
        onChange={setPlace}
        onKeyDown={(event) => event.key === "Escape" && onClose()}
      />
      <Button type="submit" busy={isSaving}>
        确定
      </Button>
      <IconButton icon={<X />} label="取消" onClick={onClose} />
    </form>
  );
}
