import type { Chapter, Scene } from "../../../shared/types/project.ts";
import { leaveArtifact } from "../artifacts.ts";
import { changeChapter, requireChapter } from "../chapters.ts";
import { mapCharacterIds } from "../characterIds.ts";
import { BusinessException } from "../errors.ts";
import { askForRecords } from "../jsonStep.ts";
import { parseShots, type SceneResolver } from "../parsers.ts";
import { shortenForLabel, toShot } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Splits the scenes of an episode into shots (panels, in a comic drama). */
export const runSceneShots: RunFunction = async (req, project, send, signal) => {
  const { chapter } = requireChapter(project, req.targetId);
  const { scenes } = chapter;
  if (scenes.length === 0) {
    throw new BusinessException("该章节尚未拆场，请先执行 episode-scenes。");
  }
  if (!req.overwrite) refuseIfSplit(chapter);

  const media = project.kind === "comic_drama" ? "image" : "live";
  const { found: drafts, trace } = await askForRecords(
    {
      prompt: { kind: "scene-shots", project, chapter, instruction: req.instruction },
      ready: `分镜准备：${chapter.title}`,
      asking: "正在编写分镜表",
      askingAt: 25,
      reading: "解析镜头并归属场",
      read: (reply) => parseShots(reply, sceneResolver(scenes), media),
      unusable: "分镜解析失败（可能未标注场归属），请重试。",
    },
    send,
    signal,
  );
  const shots = drafts.map((draft, index) =>
    toShot(
      { ...draft, characterIds: mapCharacterIds(project, draft.characterNames) },
      draft.sceneId,
      index + 1,
    ),
  );

  send("generating", 68, "写回分镜表");
  const { patch } = await writeToProject(project.id, (fresh) => ({
    patch: changeChapter(fresh, chapter.id, (standing) => {
      if (!req.overwrite) refuseIfSplit(standing);
      return { shots };
    }),
  }));
  await leaveArtifact(project.id, {
    ...trace,
    kind: "shots",
    refId: chapter.id,
    meta: { shotCount: shots.length },
  });

  const text = shots
    .map((shot) => {
      const scene = scenes.findIndex(({ id }) => id === shot.sceneId) + 1;
      const look = `${shot.shotSize}/${shot.cameraMovement} ${shot.mediaType}`;
      const action = shortenForLabel(shot.actionSummary, 40);
      return `镜${shot.order}[场${scene}] ${look}｜${action}｜${shot.durationSec}s`;
    })
    .join("\n");
  return ok(req.kind, text, `已生成 ${shots.length} 个镜头/分格。`, { patch });
};

function refuseIfSplit({ shots }: Chapter): void {
  if (shots.length === 0) return;
  throw new BusinessException(
    `该章节已有 ${shots.length} 个镜头/分格；如需重拆，请确认覆盖（overwrite）。`,
  );
}

/** A model names a scene by its number, its id, its title or something like "第2场". */
export function sceneResolver(scenes: Scene[]): SceneResolver {
  const at = (position: number) => scenes[position - 1]?.id ?? null;
  return (reference) => {
    if (typeof reference === "number") return at(reference);
    if (typeof reference !== "string") return null;
    const title = reference.trim();
    const named =
      scenes.find(({ id }) => id === reference) ??
      scenes.find((scene) => scene.title.includes(title));
    return named?.id ?? at(Number(reference.replace(/\D/g, "")));
  };
}
