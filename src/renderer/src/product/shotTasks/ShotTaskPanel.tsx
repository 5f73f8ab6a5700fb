import { Check, Clapperboard, ExternalLink, Link, RotateCw, X } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import { isWebAddress } from "../../../../shared/isWebAddress.ts";
import type { DoubaoVideoTask } from "../../../../shared/types/doubao.ts";
import { TASK_STATUS_TEXT } from "../../stores/doubao/taskLabels.ts";
import { useVideoTasks, videoPlace } from "../../stores/doubao/videoTasks.ts";
import { openVideo } from "../../studio/openVideo.ts";
import { useVideoRemoval } from "../../studio/useVideoRemoval.tsx";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { STATE_TONE } from "../../widgets/stateTone.ts";
import { TextField } from "../../widgets/TextField.tsx";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { useLongList } from "../../widgets/useLongList.ts";
import { productOfPrompt } from "../shotPrompt.ts";
import styles from "./ShotTaskPanel.module.css";
import type { ShotTasks } from "./shotTasks.ts";
import { isTaskOf, shotOfTask, type TaskOwner, tasksOf } from "./taskFacts.ts";

const PROMPT_LENGTH = 120;

const PLACE_HINT = String.raw`视频链接 https://… 或本地路径 D:\\video\\shot1.mp4`;

interface ShotTaskPanelProps {
  shotTasks: ShotTasks;
  title: string;
  desc: string;
  /** Stands there until a first task is made. */
  none: string;
  /** The product that is worked on. */
  owner: TaskOwner;
}

/** The video tasks that a wizard made; read afresh each time the panel appears. */
export function ShotTaskPanel({ shotTasks, title, desc, none, owner }: ShotTaskPanelProps) {
  const isLoading = useStore(shotTasks.state, (state) => state.isLoading);
  const tasks = useVideoTasks((state) => state.tasks);
  const shown = useLongList(tasksOf(tasks, shotTasks.prefix), 10);
  useEffect(() => void shotTasks.loadTasks(), [shotTasks]);

  return (
    <TitledCard
      icon={<Clapperboard />}
      title={title}
      desc={desc}
      action={
        <Button
          size="sm"
          icon={<RotateCw />}
          busy={isLoading}
          busyText="刷新中"
          onClick={() => void shotTasks.loadTasks()}
        >
          刷新
        </Button>
      }
    >
      {shown.length > 0 ? (
        <ul className={styles.tasks}>
          {shown.map((task) => (
            <TaskRow
              key={task.id}
              task={task}
              shotTasks={shotTasks}
              isOwn={isTaskOf(owner, task)}
            />
          ))}
        </ul>
      ) : (
        <p className={styles.none}>{isLoading ? "正在读取任务…" : none}</p>
      )}
    </TitledCard>
  );
}

function TaskRow({
  task,
  shotTasks,
  isOwn,
}: {
  task: DoubaoVideoTask;
  shotTasks: ShotTasks;
  isOwn: boolean;
}) {
  const isTelling = useStore(shotTasks.state, ({ backfill }) => backfill?.taskId === task.id);
  const { remove, question } = useVideoRemoval(task, "success");
  const timeAgo = useTimeAgo();
  const shot = shotOfTask(task, shotTasks.prefix);
  const place = videoPlace(task);
  return (
    <li>
      <p className={styles.head}>
        <TaskBadge task={task} />
        {shot && (
          <b>
            {isOwn ? "" : `${productOfPrompt(task.prompt) || "未命名产品"} · `}镜头 {shot}
          </b>
        )}
        <time dateTime={task.updatedAt}>{timeAgo(task.updatedAt)}</time>
      </p>
      <p className={styles.prompt}>{task.prompt.slice(0, PROMPT_LENGTH)}…</p>
      {task.error && <p className={styles.error}>{task.error}</p>}
      {isTelling ? (
        <Backfill shotTasks={shotTasks} />
      ) : (
        <div className={styles.actions}>
          {task.status !== "done" && (
            <Button size="sm" icon={<Link />} onClick={() => shotTasks.openBackfill(task)}>
              回填链接
            </Button>
          )}
          {place && (
            <Button size="sm" icon={<ExternalLink />} onClick={() => openVideo(place)}>
              {isWebAddress(place) ? "打开" : "复制路径"}
            </Button>
          )}
          <Button size="sm" variant="quiet-danger" icon={<X />} onClick={remove}>
            删除
          </Button>
        </div>
      )}
      {question}
    </li>
  );
}

function Backfill({ shotTasks }: { shotTasks: ShotTasks }) {
  const backfill = useStore(shotTasks.state, (state) => state.backfill);
  return (
    <form
      className={styles.backfill}
      onSubmit={(event) => {
        event.preventDefault();
        void shotTasks.submitBackfill();
      }}
    >
      <TextField
        autoFocus
        aria-label="视频链接或本地路径"
        placeholder={PLACE_HINT}
        value={backfill?.place ?? ""}
        onChange={shotTasks.typeBackfill}
      />
      <Button type="submit" icon={<Check />} busy={backfill?.isSaving}>
        保存
      </Button>
      <Button variant="quiet" onClick={shotTasks.closeBackfill}>
        取消
      </Button>
    </form>
  );
}

export function TaskBadge({ task }: { task: DoubaoVideoTask }) {
  return (
    <Badge soft tone={STATE_TONE[task.status]}>
      {TASK_STATUS_TEXT[task.status]}
    </Badge>
  );
}
