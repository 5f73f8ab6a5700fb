import { Plus } from "lucide-react";
import { useLayoutEffect } from "react";
import { useStore } from "zustand";
import type { Project } from "../../../../shared/types/project.ts";
import { OpenProject } from "../../shell/ProjectPage.tsx";
import { PAGE_LABEL } from "../../shell/pageLabels.ts";
import { SaveBadge } from "../../shell/SaveBadge.tsx";
import { Button } from "../../widgets/Button.tsx";
import { directorSaver } from "./directorSaver.ts";
import { KeyframePanel } from "./panel/KeyframePanel.tsx";
import styles from "./StudioDirector3D.module.css";
import { addKeyframe, enterScene, leaveScene } from "./sceneActions.ts";
import { Stage } from "./stage/Stage.tsx";
import { StageControls } from "./stage/StageControls.tsx";
import { TimelineTrack } from "./timeline/TimelineTrack.tsx";
import { Transport } from "./timeline/Transport.tsx";
import { useDirector } from "./useDirector.ts";
import { useUndoKey } from "./useUndoKey.ts";

/** A camera's way through a work's scene, from keyframe to keyframe. */
export function StudioDirector3D({ projectId }: { projectId: string }) {
  return (
    <OpenProject projectId={projectId} loadingLabel="正在载入导演台场景…">
      {(project) => <FilmSet project={project} />}
    </OpenProject>
  );
}

function FilmSet({ project }: { project: Project }) {
  const isEntered = useDirector((state) => state.projectId === project.id);
  useLayoutEffect(() => {
    enterScene(project);
    return leaveScene;
  }, [project]);
  useUndoKey();
  if (!isEntered) return null;
  return (
    <div className={styles.studio}>
      <SceneHead projectId={project.id} />
      <div className={styles.set}>
        <div className={styles.main}>
          <div className={styles.view}>
            <Stage />
          </div>
          <StageControls />
          <Transport />
          <TimelineTrack />
        </div>
        <KeyframePanel />
      </div>
    </div>
  );
}

function SceneHead({ projectId }: { projectId: string }) {
  const name = useDirector(({ scene }) => scene.name);
  const environment = useDirector(({ scene }) => scene.environment);
  const storedAt = useDirector((state) => state.storedAt);
  const save = useStore(directorSaver.saves, (saves) => saves[projectId]);
  return (
    <header className={styles.head}>
      <small>{PAGE_LABEL.director}</small>
      <h2 title={name}>{name}</h2>
      <p title={environment}>{environment}</p>
      <SaveBadge save={save} storedAt={storedAt} draft="导演台草稿" />
      <Button icon={<Plus />} onClick={addKeyframe}>
        添加关键帧
      </Button>
    </header>
  );
}
