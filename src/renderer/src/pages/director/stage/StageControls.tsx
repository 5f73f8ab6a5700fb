/*
 * Lets the creator set the field of view and the light, and reset the camera. Values are read from
 * `useDirector`; the field of view changes through `cameraActions`, the light directly in the
 * store, without a step for undo.
 */
import { Aperture, RotateCcw, Sun } from "lucide-react";
import type { ReactNode } from "react";
import { Button } from "../../../widgets/Button.tsx";
import { Slider } from "../../../widgets/Slider.tsx";
import { resetCamera, setFov } from "../cameraActions.ts";
import { FOV } from "../scene/camera.ts";
import { stepByPress } from "../steps.ts";
import { useDirector } from "../useDirector.ts";
import styles from "./StageControls.module.css";

export function StageControls() {
  // Rounded inside the selector, so a change from 45.2 to 45.4 doesn't render again. `stepByPress`
  // on its slider ends the last gesture at each press, while a held key's repeats stay in one.
  const fov = useDirector(({ camera }) => Math.round(camera.fov));
  const light = useDirector((state) => state.light);
  return (
    <div className={styles.controls}>
      <Control icon={<Aperture />} name="FOV" value={`${fov}°`}>
        <Slider {...FOV} {...stepByPress} value={fov} onChange={setFov} aria-label="视场角" />
      </Control>
      <Control icon={<Sun />} name="光照" value={`${light}%`}>
        <Slider
          min={0}
          max={100}
          value={light}
          onChange={(next) => useDirector.setState({ light: next })}
          aria-label="场景光照"
        />
      </Control>
      <Button variant="quiet" size="sm" icon={<RotateCcw />} onClick={resetCamera}>
        复位视角
      </Button>
    </div>
  );
}

function Control({
  icon,
  name,
  value,
  children,
}: {
  icon: ReactNode;
  name: string;
  value: string;
  children: ReactNode;
}) {
  return (
    <div className={styles.control}>
      {icon}
      <span>{name}</span>
      {children}
      <output>{value}</output>
    </div>
  );
}
