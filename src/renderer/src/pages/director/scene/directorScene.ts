import { isRecord } from "../../../../../shared/isRecord.ts";
import type { Project, ProjectKind } from "../../../../../shared/types/project.ts";
import type { DirectorKeyframe, DirectorScene } from "../../../../../shared/types/workspace.ts";
import { clampCamera, round1 } from "./camera.ts";
import { clampDuration, createKeyframe, DEFAULT_DURATION, DEFAULT_MOTION } from "./keyframes.ts";

/** What a scene takes from its work. */
type SceneProject = Pick<Project, "id" | "kind" | "title">;

const ENVIRONMENTS: Partial<Record<ProjectKind, string>> = {
  short_drama: "雨夜 · 街巷 · 低饱和冷调",
  comic_drama: "室内 · 黄昏 · 低饱和暖灰",
};

function defaultEnvironment(project?: SceneProject): string {
  return (project && ENVIRONMENTS[project.kind]) ?? "室内 · 夜 · 低饱和冷调";
}

function defaultName(project?: SceneProject): string {
  return project?.title.trim() || "未命名场景";
}

const DEFAULT_KEYFRAMES: readonly Omit<DirectorKeyframe, "id">[] = [
  {
    label: "远景 · 门外微光",
    camera: { azimuth: 32, elevation: 11, distance: 9.5, fov: 52 },
    prompt: "低饱和夜色，一扇半开的门透出暖光，人物站在门外，空气里有细雨与薄雾。",
    durationSec: 4,
    motion: "缓推",
  },
  {
    label: "中景 · 人物侧影",
    camera: { azimuth: 14, elevation: 6, distance: 6.2, fov: 46 },
    prompt: "镜头绕到人物侧后方，暖光勾出侧脸轮廓，背景门框与树影形成层次。",
    durationSec: 3,
    motion: "环绕",
  },
  {
    label: "近景 · 树影摇动",
    camera: { azimuth: 342, elevation: 13, distance: 4.4, fov: 38 },
    prompt: "镜头压低靠近，前景树影随风轻摇，月光落在人物肩头，情绪收束。",
    durationSec: 3,
    motion: "升降",
  },
];

/** For a work that has no scene yet. */
export function createDefaultDirectorScene(project?: SceneProject): DirectorScene {
  const seed = project?.id ?? "local";
  return {
    name: defaultName(project),
    environment: defaultEnvironment(project),
    keyframes: DEFAULT_KEYFRAMES.map((keyframe, index) =>
      createKeyframe({ ...keyframe, id: `kf-${seed}-${index + 1}` }),
    ),
    updatedAt: new Date().toISOString(),
  };
}

function textOr(value: unknown, fallback: string): string {
  return typeof value === "string" && value.trim() ? value : fallback;
}

function sanitizeKeyframe(raw: unknown, index: number, usedIds: Set<string>): DirectorKeyframe {
  const stored = isRecord(raw) ? raw : {};
  const position = index + 1;
  let id = textOr(stored.id, `kf-${position}`).trim();
  while (usedIds.has(id)) id += `-${position}`;
  usedIds.add(id);
  const { camera, prompt, durationSec } = stored;
  return {
    ...stored,
    id,
    label: textOr(stored.label, `镜头 ${position}`).trim(),
    camera: { ...(isRecord(camera) && camera), ...clampCamera(camera) },
    prompt: typeof prompt === "string" ? prompt : "",
    durationSec: Number.isFinite(durationSec)
      ? round1(clampDuration(durationSec as number))
      : DEFAULT_DURATION,
    motion: textOr(stored.motion, DEFAULT_MOTION),
  };
}

/** Repairs a stored scene. One without keyframes stays so, and so do fields that only a newer version knows. */
export function sanitizeDirectorScene(raw: unknown, project?: SceneProject): DirectorScene {
  if (raw === undefined || raw === null) return createDefaultDirectorScene(project);
  const stored = isRecord(raw) ? raw : {};
  const usedIds = new Set<string>();
  const keyframes = Array.isArray(stored.keyframes) ? stored.keyframes : [];
  return {
    ...stored,
    name: textOr(stored.name, defaultName(project)),
    environment: textOr(stored.environment, defaultEnvironment(project)),
    keyframes: keyframes.map((keyframe, index) => sanitizeKeyframe(keyframe, index, usedIds)),
    updatedAt:
      typeof stored.updatedAt === "string" && stored.updatedAt
        ? stored.updatedAt
        : new Date().toISOString(),
  };
}
