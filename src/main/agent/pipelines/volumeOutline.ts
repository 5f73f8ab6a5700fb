import { newChapter } from "../../../shared/newChapter.ts";
import type { PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";
import { leaveArtifact } from "../artifacts.ts";
import { holdsText } from "../chapters.ts";
import { BusinessException } from "../errors.ts";
import { askForRecords } from "../jsonStep.ts";
import { parseChapters } from "../parsers.ts";
import { type ChapterOutlineDraft, uid } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Plans the chapters of one volume, in place of the chapters that it has. */
export const runVolumeOutline: RunFunction = async (req, project, send, signal) => {
  const volume = requireVolume(project, req);
  if (!req.overwrite) refuseIfPlanned(volume);

  const { found: drafts, trace } = await askForRecords(
    {
      prompt: { kind: "volume-outline", project, volume, instruction: req.instruction },
      ready: `逐章提纲就绪：${volume.title}`,
      asking: `正在规划「${volume.title}」逐章提纲`,
      askingAt: 20,
      reading: "解析章节提纲",
      read: parseChapters,
      unusable: "章节提纲解析失败，请重试。",
    },
    send,
    signal,
  );
  const chapters = drafts.map(toChapter);

  send("generating", 68, "写回章节提纲");
  const { patch } = await writeToProject(project.id, (fresh) => {
    const target = requireVolume(fresh, req);
    if (!req.overwrite || hasNewText(target, volume)) refuseIfPlanned(target);
    return {
      patch: {
        volumes: fresh.volumes.map((each) => (each === target ? { ...each, chapters } : each)),
      },
    };
  });
  await leaveArtifact(project.id, {
    ...trace,
    kind: "chapter-outline",
    refId: volume.id,
    meta: { volumeId: volume.id, chapterCount: chapters.length },
  });

  const text = chapters
    .map(({ order, title, synopsis, beats }) =>
      [`第${order}章《${title}》：${synopsis}`, beats.map((beat) => `· ${beat}`).join("\n  ")].join(
        "\n  ",
      ),
    )
    .join("\n");
  return ok(req.kind, text, `「${volume.title}」已生成 ${chapters.length} 章提纲。`, { patch });
};

function requireVolume(project: Project, { targetId }: PipelineRequest): Volume {
  const volume = project.volumes.find(({ id }) => id === targetId);
  if (volume) return volume;
  throw new BusinessException(
    `目标卷不存在（targetId=${targetId || "未指定"}），请先完成全书大纲。`,
  );
}

function refuseIfPlanned({ title, chapters }: Volume): void {
  const isPlaceholder = (chapter: Chapter) =>
    chapter.status === "idea" && !holdsText(chapter) && chapter.beats.length === 0;
  if (chapters.every(isPlaceholder)) return;
  throw new BusinessException(
    `「${title}」已有 ${chapters.length} 章提纲；如需重新规划，请在执行时确认覆盖（overwrite）。`,
  );
}

/** Leave to overwrite was given for the chapters as they stood at the start. */
function hasNewText(now: Volume, atStart: Volume): boolean {
  const known = new Map(atStart.chapters.map(({ id, content }) => [id, content]));
  return now.chapters.some(({ id, content }) => content && content !== known.get(id));
}

function toChapter({ title, synopsis, beats }: ChapterOutlineDraft, index: number): Chapter {
  const order = index + 1;
  return newChapter({
    id: uid("ch_"),
    title: title || `第${order}章`,
    order,
    status: "outlined",
    synopsis,
    beats,
  });
}
