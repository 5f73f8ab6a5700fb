/*
 * Shows the shots as segments of a slider and moves the playhead by pointer or keys. A pointer
 * position becomes a time in `timeAt`, goes to `playback`, and returns through the store. There
 * the current segment is chosen by React, while progress and the ARIA values are written straight
 * to the track, since they change with each frame of playback.
 */
import { type KeyboardEvent, type PointerEvent, useCallback } from "react";
import type { DirectorKeyframe } from "../../../../../shared/types/workspace.ts";
import { classNames } from "../../../widgets/classNames.ts";
import { endScrub, scrubTo, startScrub, stepPlayhead, togglePlayback } from "../playback.ts";
import { clamp01 } from "../scene/camera.ts";
import { keyframeDuration, keyframeTotalSeconds, sampleDirector } from "../scene/timeline.ts";
import { formatDuration } from "../scene/timeText.ts";
import { useCurrentInView } from "../useCurrentInView.ts";
import { currentIndex, followDirector, useDirector } from "../useDirector.ts";
import styles from "./TimelineTrack.module.css";

/** As many shots as there may be: the track then scrolls, with its playhead. */
export function TimelineTrack() {
  const keyframes = useDirector(({ scene }) => scene.keyframes);
  // An index, so React renders when the playhead enters another shot, not as it moves within one.
  const current = useDirector(currentIndex);
  // The zeros in the JSX never change, so React leaves the ARIA values written here alone. Without
  // a sample, progress is 0.
  const follow = useCallback((track: HTMLDivElement) => {
    return followDirector(({ scene, currentSec }) => {
      const { progress = 0 } = sampleDirector(scene.keyframes, currentSec) ?? {};
      track.style.setProperty("--progress", `${progress}`);
      track.ariaValueMax = keyframeTotalSeconds(scene.keyframes).toFixed(1);
      track.ariaValueNow = currentSec.toFixed(1);
    });
  }, []);
  return (
    <div className={styles.window} data-scrolls>
      <div
        ref={follow}
        className={styles.track}
        role="slider"
        tabIndex={0}
        aria-label="导演台时间轴"
        aria-valuemin={0}
        aria-valuenow={0}
        onPointerDown={onTrackPointerDown}
        onPointerMove={onTrackPointerMove}
        onPointerUp={endScrub}
        onPointerCancel={endScrub}
        onLostPointerCapture={endScrub}
        onKeyDown={onTrackKeyDown}
      >
        {keyframes.map((keyframe, index) => (
          <Segment key={keyframe.id} keyframe={keyframe} isCurrent={index === current} />
        ))}
        {keyframes.length === 0 && (
          <p className={styles.empty}>添加关键帧后，这里会生成可拖动的镜头时间轴</p>
        )}
      </div>
    </div>
  );
}

function Segment({ keyframe, isCurrent }: { keyframe: DirectorKeyframe; isCurrent: boolean }) {
  // Scrolls the track when this shot becomes current, which keeps the playhead in sight.
  const segment = useCurrentInView<HTMLDivElement>(isCurrent);
  return (
    <div
      ref={segment}
      className={classNames(styles.segment, isCurrent && styles.current)}
      style={{ flexGrow: keyframeDuration(keyframe) }}
      title={keyframe.label}
    >
      <b>{keyframe.label}</b>
      <span>{formatDuration(keyframe.durationSec)}</span>
      {isCurrent && <i className={styles.playhead} />}
    </div>
  );
}

/** A segment is its shot's time, also where it is wider than its share. */
function timeAt({ currentTarget, clientX }: PointerEvent<HTMLElement>): number {
  // Shots left of the pointer count in full, the one under it by its share. With shots of 4 and 6
  // seconds at 0–200 and 200–500 pixels, x = 350 gives 4 + 6 × 0.5 = 7. Left of the track it is 0,
  // past the end the total.
  let time = 0;
  for (const [index, keyframe] of useDirector.getState().scene.keyframes.entries()) {
    // Children and keyframes must keep the same order, with nothing before the segments. The
    // rectangle is relative to the viewport, like `clientX`, so a scrolled track needs no
    // correction.
    const segment = currentTarget.children[index]?.getBoundingClientRect();
    if (!segment || clientX < segment.left) break;
    time += keyframeDuration(keyframe) * clamp01((clientX - segment.left) / segment.width);
  }
  return time;
}

function onTrackPointerDown(event: PointerEvent<HTMLElement>): void {
  if (event.button !== 0) return;
  // Keeps the scrub going when the pointer leaves the track.
  event.currentTarget.setPointerCapture(event.pointerId);
  startScrub(timeAt(event));
}

function onTrackPointerMove(event: PointerEvent<HTMLElement>): void {
  // Moves without a press also come here; they must not shift the playhead.
  if (useDirector.getState().scrubbing) scrubTo(timeAt(event));
}

function onTrackKeyDown(event: KeyboardEvent): void {
  if (event.key === "ArrowLeft") stepPlayhead(-1);
  else if (event.key === "ArrowRight") stepPlayhead(1);
  else if (event.key === " ") togglePlayback();
  else return;
  // Reached for handled keys only: arrows and space would scroll too, while Tab and the rest keep
  // their work.
  event.preventDefault();
}
