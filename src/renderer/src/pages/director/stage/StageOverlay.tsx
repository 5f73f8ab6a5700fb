/*
 * Writes the camera's pose, the current shot and its caption over the stage. The texts are
 * functions from director state to string, handed to `LiveText`, so this component selects no
 * state itself and playback needn't render it.
 */
import { LiveText } from "../LiveText.tsx";
import { captionLabel, captionLine } from "../scene/timeline.ts";
import type { DirectorState } from "../useDirector.ts";
import styles from "./StageOverlay.module.css";

/**
 * Defined once outside the component: the HUD and the caption share it, and it stays the same
 * function between renders.
 */
const label = ({ scene, currentSec }: DirectorState) => captionLabel(scene.keyframes, currentSec);
const line = ({ scene, currentSec }: DirectorState) => captionLine(scene.keyframes, currentSec);
const fov = ({ camera }: DirectorState) => `${Math.round(camera.fov)}°`;

/**
 * The names are also React keys and must differ. Rounding happens for display alone: an azimuth of
 * 359.6 reads 360°.
 */
const HUD: readonly [name: string, value: (state: DirectorState) => string][] = [
  ["SHOT", label],
  ["方位", ({ camera }) => `${Math.round(camera.azimuth)}°`],
  ["俯仰", ({ camera }) => `${Math.round(camera.elevation)}°`],
  ["距离", ({ camera }) => `${camera.distance.toFixed(1)} m`],
  ["视场", fov],
];

/** What the viewfinder writes over its picture. */
export function StageOverlay() {
  return (
    <div className={styles.overlay}>
      <i className={styles.corners} />
      <i className={styles.reticle} />
      <dl className={styles.hud}>
        {HUD.map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>
              <LiveText text={value} />
            </dd>
          </div>
        ))}
      </dl>
      <p className={styles.ratio}>
        16:9 · FOV <LiveText text={fov} />
      </p>
      <p className={styles.caption}>
        <LiveText className={styles.label} text={label} />
        <LiveText className={styles.line} text={line} />
      </p>
      <p className={styles.hint}>拖拽旋转 · 滚轮变焦</p>
    </div>
  );
}
