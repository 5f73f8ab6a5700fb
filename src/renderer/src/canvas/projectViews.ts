import { chapterTitles } from "../../../shared/canvas/cardNames.ts";
import { PROJECT_KIND_META } from "../../../shared/kinds.ts";
import { countNonBlank } from "../../../shared/text.ts";
import type { CanvasStructuralType } from "../../../shared/types/canvas.ts";
import type {
  Chapter,
  CharacterCard,
  Project,
  ProjectKind,
  Scene,
  Shot,
  Volume,
  WorldbookEntry,
} from "../../../shared/types/project.ts";
import { looksOf } from "../../../shared/work/cast.ts";
import {
  CAMERA_MOVE_TEXT,
  CHAPTER_STATUS_BADGE,
  CHAPTER_STATUS_TEXT,
  CHARACTER_ROLE_TEXT,
  SHOT_SIZE_TEXT,
} from "../stores/projects/projectLabels.ts";
import { labelOf, toneOf } from "../widgets/tone.ts";
import { NODE_HEIGHT, NODE_WIDTH } from "./cardSizes.ts";
import { groupBy } from "./groupBy.ts";
import { characterPrompt, shotPrompt, worldbookPrompt } from "./prompts.ts";
import type {
  ChapterView,
  CharacterView,
  CollapsedFlags,
  InChapter,
  SceneView,
  ShotView,
  StructuralView,
  WorldbookView,
} from "./viewTypes.ts";

export function nodeIdOf(type: CanvasStructuralType, entityId: string): string {
  return `n-${type}-${entityId}`;
}

export function shotUnitLabel(kind: ProjectKind): string {
  return kind === "comic_drama" ? "分格" : "镜头";
}

/** The cards of a project: the tree of its chapters first, then characters and worldbook. */
export function buildCanvasViews(project: Project, collapsed: CollapsedFlags): StructuralView[] {
  const appearances = countAppearances(project);
  const views = [
    ...project.volumes.flatMap((volume) => volumeViews(volume, project.kind)),
    ...project.characters.map((card) => characterView(card, appearances.get(card.id) ?? 0)),
    ...project.worldbook.map(worldbookView),
  ];
  for (const view of views) view.collapsed = collapsed[view.id] === true;
  return views;
}

/** In how many scenes and shots together each character is listed. */
function countAppearances({ volumes }: Project): Map<string, number> {
  const counts = new Map<string, number>();
  for (const { scenes, shots } of volumes.flatMap(({ chapters }) => chapters)) {
    for (const id of [...scenes, ...shots].flatMap(({ characterIds }) => characterIds)) {
      counts.set(id, (counts.get(id) ?? 0) + 1);
    }
  }
  return counts;
}

function inOrder<T extends { order: number }>(records: readonly T[]): T[] {
  return [...records].sort((a, b) => a.order - b.order);
}

/** Spread it last: a literal that begins with a spread takes three times as long to make. */
function frameOf<T extends CanvasStructuralType>(type: T, refId: string) {
  return {
    id: nodeIdOf(type, refId),
    type,
    refId,
    collapsed: false,
    width: NODE_WIDTH[type],
    height: NODE_HEIGHT[type],
  };
}

/** Each chapter, then each of its scenes with that scene's shots behind it. */
function volumeViews(volume: Volume, kind: ProjectKind): StructuralView[] {
  const titles = chapterTitles(volume.chapters, PROJECT_KIND_META[kind].unit);
  return inOrder(volume.chapters).flatMap((chapter) => {
    const place = { chapterId: chapter.id, chapterTitle: titles.get(chapter.id) ?? "" };
    const shotsOf = groupBy(inOrder(chapter.shots), ({ sceneId }) => sceneId);
    return [
      chapterView(volume, chapter, place),
      ...inOrder(chapter.scenes).flatMap((scene) => {
        const shots = shotsOf.get(scene.id) ?? [];
        return [
          sceneView(scene, shots.length, place),
          ...shots.map((shot) => shotView(shot, shotUnitLabel(kind), place)),
        ];
      }),
    ];
  });
}

function chapterView(volume: Volume, chapter: Chapter, place: InChapter): ChapterView {
  const { id, status, scenes, shots, wordCount, content, synopsis } = chapter;
  return {
    title: place.chapterTitle,
    subtitle: volume.title,
    badge: {
      text: labelOf(CHAPTER_STATUS_TEXT, status),
      tone: toneOf(CHAPTER_STATUS_BADGE, status),
    },
    meta: [
      { label: "场", value: String(scenes.length) },
      { label: "镜头", value: String(shots.length) },
      { label: "字", value: String(wordCount || countNonBlank(content)) },
    ],
    body: synopsis,
    volumeTitle: volume.title,
    entity: chapter,
    ...place,
    ...frameOf("chapter", id),
  };
}

function sceneView(scene: Scene, shotCount: number, place: InChapter): SceneView {
  const number = `场 ${scene.order}`;
  return {
    title: scene.title || number,
    subtitle: [scene.location, scene.timeOfDay].filter(Boolean).join(" · "),
    badge: { text: number, tone: "secondary" },
    meta: [{ label: "镜头", value: String(shotCount) }],
    body: scene.synopsis,
    sceneId: scene.id,
    entity: scene,
    ...place,
    ...frameOf("scene", scene.id),
  };
}

const MEDIUM_TEXT = { live: "实拍", image: "图像", video: "视频" };

function shotView(shot: Shot, unit: string, place: InChapter): ShotView {
  const size = labelOf(SHOT_SIZE_TEXT, shot.shotSize);
  const movement = labelOf(CAMERA_MOVE_TEXT, shot.cameraMovement);
  const duration = `${shot.durationSec}s`;
  return {
    title: `${unit} ${shot.order}`,
    subtitle: `${size} · ${movement} · ${duration}`,
    badge: { text: size, tone: "accent" },
    meta: [
      { label: "运镜", value: movement },
      { label: "时长", value: duration },
      { label: "介质", value: MEDIUM_TEXT[shot.mediaType] ?? MEDIUM_TEXT.video },
    ],
    body: shot.actionSummary,
    dialogue: shot.dialogue,
    prompt: shotPrompt(shot),
    sceneId: shot.sceneId,
    entity: shot,
    ...place,
    ...frameOf("shot", shot.id),
  };
}

function characterView(card: CharacterCard, appearances: number): CharacterView {
  const { id, name, aliases, role, variations, profile } = card;
  return {
    title: name,
    ...(aliases.length > 0 && { subtitle: `别名：${aliases.join(" / ")}` }),
    badge: {
      text: labelOf(CHARACTER_ROLE_TEXT, role),
      tone: role === "protagonist" ? "warning" : "neutral",
    },
    meta: [
      { label: "出场", value: `${appearances} 场` },
      { label: "变体", value: String(variations.length) },
    ],
    body: looksOf(card) || profile,
    prompt: characterPrompt(card),
    entity: card,
    ...frameOf("character", id),
  };
}

function worldbookView(entry: WorldbookEntry): WorldbookView {
  return {
    title: entry.key,
    badge: { text: "词条", tone: "neutral" },
    meta: [{ label: "类型", value: "世界观" }],
    body: entry.content,
    prompt: worldbookPrompt(entry),
    entity: entry,
    ...frameOf("worldbook", entry.id),
  };
}
