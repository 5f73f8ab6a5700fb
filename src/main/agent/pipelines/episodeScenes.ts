import type { Chapter } from "../../../shared/types/project.ts";
import { leaveArtifact } from "../artifacts.ts";
import { changeChapter, requireChapter } from "../chapters.ts";
import { mapCharacterIds } from "../characterIds.ts";
import { BusinessException } from "../errors.ts";
import { askForRecords } from "../jsonStep.ts";
import { parseScenes } from "../parsers.ts";
import { toScene } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Splits an episode into scenes. Shots that exist stay as they are. */
export const runEpisodeScenes: RunFunction = async (req, project, send, signal) => {
  const { chapter } = requireChapter(project, req.targetId);
  if (!chapter.content.trim() && chapter.beats.length === 0) {
    throw new BusinessException("该章节缺少剧本/提纲内容，请先生成正文或提纲。");
  }
  if (!req.overwrite) refuseIfSplit(chapter);

  const { found: drafts, trace } = await askForRecords(
    {
      prompt: { kind: "episode-scenes", project, chapter, instruction: req.instruction },
      ready: `拆场准备：${chapter.title}`,
      asking: "正在拆分场次",
      askingAt: 25,
      reading: "解析场列表并映射角色",
      read: parseScenes,
      unusable: "拆场解析失败，请重试。",
    },
    send,
    signal,
  );
  const scenes = drafts.map((draft, index) =>
    toScene({ ...draft, characterIds: mapCharacterIds(project, draft.characterNames) }, index + 1),
  );

  send("generating", 68, "写回场列表");
  const { patch } = await writeToProject(project.id, (fresh) => ({
    patch: changeChapter(fresh, chapter.id, (standing) => {
      if (!req.overwrite) refuseIfSplit(standing);
      return { scenes };
    }),
  }));
  await leaveArtifact(project.id, {
    ...trace,
    kind: "scenes",
    refId: chapter.id,
    meta: { sceneCount: scenes.length },
  });

  const text = scenes
    .map(
      ({ order, title, location, timeOfDay, synopsis }) =>
        `场${order}《${title}》｜${location}·${timeOfDay}\n  ${synopsis}`,
    )
    .join("\n");
  return ok(req.kind, text, `已拆分 ${scenes.length} 场。`, { patch });
};

function refuseIfSplit({ scenes }: Chapter): void {
  if (scenes.length === 0) return;
  throw new BusinessException(
    `该集已有 ${scenes.length} 场拆分；如需重拆，请确认覆盖（overwrite）。`,
  );
}
