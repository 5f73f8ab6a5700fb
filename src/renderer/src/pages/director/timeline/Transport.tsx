/*
 * Starts and pauses the preview, tells time and shot, and exports the video node. The running time
 * goes through `LiveText`; what React selects from the store changes seldom, so playback doesn't
 * render the bar in each frame.
 */
import { Film, Pause, Play } from "lucide-react";
import { Button } from "../../../widgets/Button.tsx";
import { LiveText } from "../LiveText.tsx";
import { togglePlayback } from "../playback.ts";
import { keyframeTotalSeconds } from "../scene/timeline.ts";
import { formatSeconds } from "../scene/timeText.ts";
import { handleExportNode } from "../sceneActions.ts";
import { currentIndex, type DirectorState, useDirector } from "../useDirector.ts";
import styles from "./Transport.module.css";

/**
 * Outside the component, so `LiveText` gets the same function at each render.
 */
const playhead = ({ currentSec }: DirectorState) => formatSeconds(currentSec);

export function Transport() {
  const playing = useDirector((state) => state.playing);
  // The mode text asks for `playing` first, so scrubbing shows only while nothing plays.
  const scrubbing = useDirector((state) => state.scrubbing);
  const count = useDirector(({ scene }) => scene.keyframes.length);
  const total = useDirector(({ scene }) => keyframeTotalSeconds(scene.keyframes));
  // Counts from 1 for the reader. Without keyframes the index is -1, which gives 0 / 0, and the
  // play button is disabled.
  const position = useDirector((state) => currentIndex(state) + 1);
  const name = playing ? "暂停预览" : "播放预览";
  return (
    <div className={styles.transport}>
      <button
        type="button"
        className={styles.play}
        title={name}
        aria-label={name}
        disabled={count === 0}
        onClick={togglePlayback}
      >
        {playing ? <Pause /> : <Play />}
      </button>
      <p className={styles.time}>
        <LiveText text={playhead} />
        <span>/ {formatSeconds(total)}</span>
      </p>
      <span className={styles.mode}>
        {playing ? "预览播放" : scrubbing ? "拖动预览" : "关键帧插值"}
      </span>
      <span>
        镜头 {position} / {count}
      </span>
      <Button size="sm" icon={<Film />} onClick={handleExportNode}>
        导出视频节点
      </Button>
    </div>
  );
}
