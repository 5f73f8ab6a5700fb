import { holdsText, isPlaceholder } from "../../../shared/chapterState.ts";
import { newChapter } from "../../../shared/newChapter.ts";
import type { PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";
import { leaveArtifact } from "../artifacts.ts";
import { byOrder } from "../chapters.ts";
import { BusinessException } from "../errors.ts";
import { askForRecords } from "../jsonStep.ts";
import { parseChapters } from "../parsers.ts";
import { type ChapterOutlineDraft, uid } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";

/** Plans the chapters of one volume, in place of those that hold no text. */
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
  const planned = drafts.map(toChapter);

  send("generating", 68, "写回章节提纲");
  const { patch, chapters } = await writeToProject(project.id, (fresh) => {
    const target = requireVolume(fresh, req);
    if (!req.overwrite) refuseIfPlanned(target);
    const chapters = planAround(target.chapters, planned, volume.chapters);
    return {
      patch: {
        volumes: fresh.volumes.map((each) => (each === target ? { ...each, chapters } : each)),
      },
      chapters,
    };
  });
  const added = chapters.filter(({ id }) => planned.some((each) => each.id === id));
  await leaveArtifact(project.id, {
    ...trace,
    kind: "chapter-outline",
    refId: volume.id,
    meta: { volumeId: volume.id, chapterCount: added.length },
  });

  const text = added
    .map(({ order, title, synopsis, beats }) =>
      [`第${order}章《${title}》：${synopsis}`, beats.map((beat) => `· ${beat}`).join("\n  ")].join(
        "\n  ",
      ),
    )
    .join("\n");
  const written = chapters.filter(holdsText).length;
  const note = written > 0 ? `已有正文的 ${written} 章原样留下。` : "";
  const message = `「${volume.title}」已生成 ${added.length} 章提纲。${note}`;
  return ok(req.kind, text, message, { patch });
};

function requireVolume(project: Project, { targetId }: PipelineRequest): Volume {
  const volume = project.volumes.find(({ id }) => id === targetId);
  if (volume) return volume;
  throw new BusinessException(
    `目标卷不存在（targetId=${targetId || "未指定"}），请先完成全书大纲。`,
  );
}

function refuseIfPlanned({ title, chapters }: Volume): void {
  if (chapters.every(isPlaceholder)) return;
  throw new BusinessException(
    `「${title}」已有 ${chapters.length} 章提纲；如需重新规划，请在执行时确认覆盖（overwrite）。`,
  );
}

/**
 * A chapter that holds text keeps its place and all that it has, and so does one whose synopsis was
 * typed while the run went on; the plan fills the others.
 */
function planAround(standing: Chapter[], planned: Chapter[], asked: Chapter[]): Chapter[] {
  const known = new Set(asked.map(({ id, synopsis }) => `${id} ${synopsis}`));
  const isStaying = (chapter: Chapter) =>
    holdsText(chapter) ||
    (chapter.synopsis.trim() !== "" && !known.has(`${chapter.id} ${chapter.synopsis}`));
  const inOrder = standing.toSorted(byOrder);
  const count = Math.max(planned.length, inOrder.findLastIndex(isStaying) + 1);
  const places = Array.from({ length: count }, (_, place) => {
    const before = inOrder[place];
    return before && isStaying(before) ? before : (planned[place] ?? before);
  });
  return places.flatMap((chapter, place) => (chapter ? { ...chapter, order: place + 1 } : []));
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
