import { ExternalLink, Link, RotateCw, Trash2, TriangleAlert } from "lucide-react";
import { useEffect, useState } from "react";
import type { DoubaoTaskStatus, DoubaoVideoTask } from "../../../../../shared/types/doubao.ts";
import type { Project } from "../../../../../shared/types/project.ts";
import { TASK_STATUS_TEXT } from "../../../stores/doubao/taskLabels.ts";
import { loadVideoTasks, useVideoTasks, videoPlace } from "../../../stores/doubao/videoTasks.ts";
import { openVideo } from "../../../studio/openVideo.ts";
import { useVideoRemoval } from "../../../studio/useVideoRemoval.tsx";
import { VideoPlaceForm } from "../../../studio/VideoPlaceForm.tsx";
import { useTimeAgo } from "../../../text/useTimeAgo.ts";
import { Badge } from "../../../widgets/Badge.tsx";
import { Button } from "../../../widgets/Button.tsx";
import { IconButton } from "../../../widgets/IconButton.tsx";
import { Note } from "../../../widgets/Note.tsx";
import { STATE_TONE } from "../../../widgets/stateTone.ts";
import { labelOf, toneOf } from "../../../widgets/tone.ts";
import { useLongList } from "../../../widgets/useLongList.ts";
import { shotName } from "./shotName.ts";
import styles from "./VideoTaskList.module.css";

/** The videos asked for in a work, and those that belong to none. */
export function VideoTaskList({ project }: { project: Project }) {
  const tasks = useVideoTasks((state) => state.tasks);
  const [filledId, setFilledId] = useState("");
  const own = tasks.filter((task) => !task.projectId || task.projectId === project.id);
  const shown = useLongList(own, 10);
  const count = (status: DoubaoTaskStatus) => own.filter((task) => task.status === status).length;
  useEffect(() => void loadVideoTasks(), []);

  return (
    <section className={styles.record}>
      <header>
        <h4>生成记录</h4>
        <span>
          共 {own.length} · 完成 {count("done")} · 待回填 {count("pending")}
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
            shot={task.projectId === project.id && shotName(project, task.nodeId)}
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
  shot,
  isFilled,
  onFill,
}: {
  task: DoubaoVideoTask;
  /** What it shows of the work; false for a video that belongs to none. */
  shot: string | false;
  isFilled: boolean;
  onFill: (isOpen: boolean) => void;
}) {
  const { remove, question } = useVideoRemoval(task);
  const timeAgo = useTimeAgo();
  const { status, model, ratio, durationSec, prompt, accountId, error } = task;
  const place = videoPlace(task);
  return (
    <li>
      <div className={styles.head}>
        <Badge soft tone={toneOf(STATE_TONE, status)}>
          {labelOf(TASK_STATUS_TEXT, status)}
        </Badge>
        <span>
          {model} · {ratio} · {durationSec}s
        </span>
        <IconButton size="sm" tone="danger" icon={<Trash2 />} label="删除任务" onClick={remove} />
      </div>
      <p className={styles.prompt} title={prompt}>
        {prompt}
      </p>
      <p className={styles.facts}>
        {shot && <b>{shot}</b>}
        {timeAgo(task.createdAt)}
        {shot !== false && " · 本作品"}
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
      {status !== "done" && !isFilled && (
        <Button size="sm" icon={<Link />} onClick={() => onFill(true)}>
          回填视频链接
        </Button>
      )}
      {status !== "done" && isFilled && (
        <VideoPlaceForm taskId={task.id} onClose={() => onFill(false)} />
      )}
      {question}
    </li>
  );
}
