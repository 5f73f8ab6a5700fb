import { create } from "zustand";
import type {
  DirectorCamera,
  DirectorKeyframe,
  DirectorScene,
} from "../../../../shared/types/workspace.ts";
import { DEFAULT_CAMERA } from "./scene/camera.ts";
import { createDefaultDirectorScene } from "./scene/directorScene.ts";
import { keyframeIndexAtTime } from "./scene/timeline.ts";

export interface DirectorState {
  projectId: string | null;
  /** Replaced at every change, never changed in place. */
  scene: DirectorScene;
  /** When the scene that was read had been stored; null when there was none. */
  storedAt: string | null;
  /** The keyframe that the panel edits and that receives each pose. */
  selectedId: string | null;
  /** What the stage shows; during playback it belongs to no keyframe. */
  camera: DirectorCamera;
  /** Percent. Lights the stage only. */
  light: number;
  playing: boolean;
  scrubbing: boolean;
  dragging: boolean;
  /** The playhead. */
  currentSec: number;
}

export function startState(): DirectorState {
  return {
    projectId: null,
    scene: createDefaultDirectorScene(),
    storedAt: null,
    selectedId: null,
    camera: DEFAULT_CAMERA,
    light: 62,
    playing: false,
    scrubbing: false,
    dragging: false,
    currentSec: 0,
  };
}

/**
 * The studio that is open. During playback it changes in every frame: components select what seldom
 * changes, and `LiveText` and the stage follow the rest without React.
 */
export const useDirector = create<DirectorState>(startState);

export function selectedKeyframe({ scene, selectedId }: DirectorState): DirectorKeyframe | null {
  return scene.keyframes.find(({ id }) => id === selectedId) ?? null;
}

/** The keyframe under the playhead; -1 without any. */
export function currentIndex({ scene, currentSec }: DirectorState): number {
  return keyframeIndexAtTime(scene.keyframes, currentSec);
}

/** Calls `draw` at once and after every change; answers how to stop it. */
export function followDirector(draw: (state: DirectorState) => void): () => void {
  draw(useDirector.getState());
  return useDirector.subscribe(draw);
}
