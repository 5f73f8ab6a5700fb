import { castOf } from "../../../shared/cast.ts";
import { isSameList, withLists } from "../../../shared/keptLists.ts";
import type { Chapter, Project, Scene } from "../../../shared/types/project.ts";
import { leaveArtifacts } from "../artifacts.ts";
import { changeChapter, requireChapter } from "../chapters.ts";
import { BusinessException } from "../errors.ts";
import type { Json } from "../json.ts";
import { askInTurns, type Turn } from "../jsonStep.ts";
import { parseShots, type SceneResolver } from "../parsers.ts";
import { type ShotDraft, shortenForLabel, toShot } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { scriptOfScenes } from "../scriptParts.ts";
import { writeToProject } from "../writeBack.ts";

const SCENES_AT_ONCE = 4;

/** Splits the scenes of an episode into shots (panels, in a comic drama). */
export const runSceneShots: RunFunction = async (req, project, send, signal) => {
  const { chapter } = requireChapter(project, req.targetId);
  const { scenes } = chapter;
  if (scenes.length === 0) {
    throw new BusinessException("该章节尚未拆场，请先执行 episode-scenes。");
  }
  if (!req.overwrite) refuseIfSplit(chapter);

  const {
    found: drafts,
    traces,
    endedEarly,
  } = await askInTurns(
    {
      kind: "scene-shots",
      ready: `分镜准备：${chapter.title}`,
      asking: "正在编写分镜表",
      askingAt: 25,
      reading: "解析镜头并归属场",
      unusable: "分镜解析失败（可能未标注场归属），请重试。",
      next: shootInTurns(project, chapter, req.instruction),
    },
    send,
    signal,
  );
  const numberOf = (sceneId: string) => scenes.findIndex(({ id }) => id === sceneId) + 1;

  send("generating", 68, "写回分镜表");
  const { patch, shots } = await writeToProject(project.id, (fresh) => {
    const shots = drafts.map((draft, index) =>
      toShot(
        { ...draft, ...castOf(fresh.characters, draft.characterNames) },
        draft.sceneId,
        index + 1,
      ),
    );
    const patch = changeChapter(fresh, chapter.id, (standing) =>
      // The shots belong to the scenes that they were made for.
      withLists(standing, {
        scenes: isSameList(standing.scenes, scenes) ? standing.scenes : scenes,
        shots,
      }),
    );
    return { patch, shots };
  });
  await leaveArtifacts(project.id, traces, {
    kind: "shots",
    refId: chapter.id,
    meta: { shotCount: shots.length },
  });

  const text = shots
    .map((shot) => {
      const look = `${shot.shotSize}/${shot.cameraMovement} ${shot.mediaType}`;
      const action = shortenForLabel(shot.actionSummary, 40);
      return `镜${shot.order}[场${numberOf(shot.sceneId)}] ${look}｜${action}｜${shot.durationSec}s`;
    })
    .join("\n");
  const last = Math.max(...shots.map(({ sceneId }) => numberOf(sceneId)));
  const note = endedEarly && `共 ${scenes.length} 场，写到第 ${last} 场停下了：${endedEarly}`;
  return ok(req.kind, text, `已生成 ${shots.length} 个镜头/分格。${note}`, { patch });
};

/** Only before the model is asked. */
function refuseIfSplit({ shots }: Chapter): void {
  if (shots.length === 0) return;
  throw new BusinessException(
    `该章节已有 ${shots.length} 个镜头/分格；如需重拆，请确认覆盖（overwrite）。`,
  );
}

/** A few scenes at a time, under their numbers in the episode and with what the script says of them. */
function shootInTurns(
  project: Project,
  chapter: Chapter,
  instruction: string | undefined,
): () => Turn<ShotDraft> | null {
  const { scenes, content } = chapter;
  const media = project.kind === "comic_drama" ? "image" : "live";
  const placeOf = ({ sceneId }: ShotDraft) => scenes.findIndex(({ id }) => id === sceneId);
  let begin = 0;
  return () => {
    if (begin >= scenes.length) return null;
    const end = Math.min(begin + SCENES_AT_ONCE, scenes.length);
    const asked = scenes.slice(begin, end);
    const isAll = asked.length === scenes.length;
    const range = `本集共 ${scenes.length} 场，分几次编写；这次只写第 ${begin + 1}-${end} 场，scene 照填上面的场序号。`;
    const script = scriptOfScenes(content, scenes.length, begin, end);
    return {
      prompt: {
        project,
        chapter: { ...chapter, scenes: asked },
        firstScene: begin + 1,
        instruction,
        about: [
          { title: "这几场的剧本（台词照原文，不另编）", body: script },
          { title: "本次范围", body: isAll ? "" : range },
        ],
      },
      part: isAll ? undefined : `第 ${begin + 1}-${end} 场`,
      done: begin / scenes.length,
      read: (reply) => readShots(reply, asked, begin + 1, media),
      take(shots, isWhole) {
        if (shots.length === 0) return shots;
        const last = Math.max(...shots.map(placeOf));
        // Where a reply breaks off, the scene lacks its last shots: it is asked for again.
        const isLastWhole = isWhole || last === begin;
        begin = isLastWhole ? last + 1 : last;
        return isLastWhole ? shots : shots.filter((shot) => placeOf(shot) < last);
      },
    };
  };
}

/** Some models count the scenes that they are given from 1, whatever their numbers. */
function readShots(
  reply: Json,
  scenes: Scene[],
  firstNumber: number,
  media: "image" | "live",
): ShotDraft[] {
  const numbered = parseShots(reply, sceneResolver(scenes, firstNumber), media);
  const counted = parseShots(reply, sceneResolver(scenes), media);
  return counted.length > numbered.length ? counted : numbered;
}

/** A model names a scene by its number, its id, its title or something like "第2场". */
export function sceneResolver(scenes: Scene[], firstNumber = 1): SceneResolver {
  const at = (number: number) => scenes[number - firstNumber]?.id ?? null;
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
