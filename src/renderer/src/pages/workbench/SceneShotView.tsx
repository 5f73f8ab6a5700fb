import { Camera, ChevronDown, ChevronRight, Clock, Image, MapPin } from "lucide-react";
import { useState } from "react";
import type { Chapter, Scene, Shot } from "../../../../shared/types/project.ts";
import { CAMERA_MOVE_TEXT, SHOT_SIZE_TEXT } from "../../stores/projects/projectLabels.ts";
import { Badge } from "../../widgets/Badge.tsx";
import { Card } from "../../widgets/Card.tsx";
import { EmptyState } from "../../widgets/EmptyState.tsx";
import { labelOf } from "../../widgets/tone.ts";
import styles from "./SceneShotView.module.css";

/** The scenes of one drama episode, each with its shots. */
export function SceneShotView({
  chapter: { scenes, shots },
  wayToScenes,
}: {
  chapter: Chapter;
  /** What to do as long as there are none. */
  wayToScenes: string;
}) {
  const [openId, setOpenId] = useState(scenes[0]?.id ?? null);
  if (scenes.length === 0) {
    return <EmptyState icon={<Camera size={24} />} title="本集还没有场次结构" desc={wayToScenes} />;
  }
  return (
    <div className={styles.scenes}>
      {scenes.map((scene) => (
        <SceneCard
          key={scene.id}
          scene={scene}
          shots={shots
            .filter(({ sceneId }) => sceneId === scene.id)
            .sort((one, other) => one.order - other.order)}
          isOpen={scene.id === openId}
          onToggle={() => setOpenId(scene.id === openId ? null : scene.id)}
        />
      ))}
    </div>
  );
}

function SceneCard({
  scene,
  shots,
  isOpen,
  onToggle,
}: {
  scene: Scene;
  shots: Shot[];
  isOpen: boolean;
  onToggle: () => void;
}) {
  return (
    <Card className={styles.scene}>
      <button type="button" className={styles.head} aria-expanded={isOpen} onClick={onToggle}>
        {isOpen ? <ChevronDown size={16} /> : <ChevronRight size={16} />}
        <Badge tone="secondary">场 {scene.order}</Badge>
        <b title={scene.title}>{scene.title}</b>
        <span className={styles.place} title={scene.location}>
          <MapPin size={13} aria-label="地点" />
          <span>{scene.location}</span>
        </span>
        <span className={styles.facts}>
          <span className={styles.fact}>
            <Clock size={13} aria-label="时间" />
            {scene.timeOfDay}
          </span>
          <span className={styles.fact}>
            <Camera size={13} aria-hidden />
            {shots.length} 镜
          </span>
        </span>
      </button>
      {isOpen && (
        <div className={styles.body}>
          <p>{scene.synopsis}</p>
          {shots.length === 0 ? (
            <p className={styles.faint}>本场暂无镜头 · 执行「场拆镜头」生成</p>
          ) : (
            <ShotTable shots={shots} />
          )}
        </div>
      )}
    </Card>
  );
}

function ShotTable({ shots }: { shots: Shot[] }) {
  return (
    <div className={styles.scroll}>
      <table className={styles.shots}>
        <thead>
          <tr>
            <th style={{ width: 44 }}>镜号</th>
            <th style={{ width: 66 }}>景别</th>
            <th style={{ width: 64 }}>运镜</th>
            <th>画面动作</th>
            <th>台词</th>
            <th style={{ width: 140 }}>提示词</th>
            <th style={{ width: 48 }}>时长</th>
          </tr>
        </thead>
        <tbody>
          {shots.map((shot) => (
            <tr key={shot.id}>
              <td>#{shot.order}</td>
              <td>
                <Badge>{labelOf(SHOT_SIZE_TEXT, shot.shotSize)}</Badge>
              </td>
              <td className={styles.faint}>{labelOf(CAMERA_MOVE_TEXT, shot.cameraMovement)}</td>
              <td className={styles.action}>{shot.actionSummary}</td>
              <td className={styles.dialogue}>{shot.dialogue}</td>
              <td>
                <span className={styles.prompt} title={shot.visualPrompt}>
                  <Image size={13} aria-hidden />
                  <span>{shot.visualPrompt}</span>
                </span>
              </td>
              <td className={styles.faint}>{shot.durationSec}s</td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
