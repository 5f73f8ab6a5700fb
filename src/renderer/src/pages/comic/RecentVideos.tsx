import { ExternalLink, RotateCw, Video } from "lucide-react";
import { TASK_STATUS_TEXT } from "../../stores/doubao/taskLabels.ts";
import { loadVideoTasks, useVideoTasks, videoPlace } from "../../stores/doubao/videoTasks.ts";
import { openVideo } from "../../studio/openVideo.ts";
import { useTimeAgo } from "../../text/useTimeAgo.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { IconButton } from "../../widgets/IconButton.tsx";
import { Row } from "../../widgets/Row.tsx";
import { STATE_TONE } from "../../widgets/stateTone.ts";
import { TitledCard } from "../../widgets/TitledCard.tsx";
import { labelOf, toneOf } from "../../widgets/tone.ts";
import { pickRecentTasks } from "./comicSteps.ts";
import styles from "./recentCards.module.css";

export function RecentVideos({ projectId }: { projectId: string }) {
  const tasks = useVideoTasks((state) => state.tasks);
  const timeAgo = useTimeAgo();
  const recent = pickRecentTasks(tasks, projectId);

  return (
    <TitledCard
      icon={<Video aria-hidden />}
      title="最近视频任务"
      action={
        <Button size="sm" variant="quiet" icon={<RotateCw />} onClick={() => void loadVideoTasks()}>
          刷新
        </Button>
      }
    >
      {recent.length === 0 && (
        <p className={styles.none}>还没有视频任务。到「视频」步骤或用豆包免费通道生成第一条。</p>
      )}
      <div className={styles.rows}>
        {recent.map(({ id, status, prompt, model, ratio, durationSec, createdAt, ...video }) => (
          <Row
            key={id}
            icon={
              <Badge className={styles.status} tone={toneOf(STATE_TONE, status)}>
                {labelOf(TASK_STATUS_TEXT, status)}
              </Badge>
            }
            title={prompt}
            tooltip={prompt}
            detail={`${model} · ${ratio} · ${durationSec}s · ${timeAgo(createdAt)}`}
            actions={
              status === "done" &&
              videoPlace(video) && (
                <IconButton
                  size="sm"
                  icon={<ExternalLink />}
                  label="打开视频"
                  onClick={() => openVideo(videoPlace(video))}
                />
              )
            }
          />
        ))}
      </div>
    </TitledCard>
  );
}
