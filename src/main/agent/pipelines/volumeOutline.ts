import { holdsText, isPlaceholder } from "../../../shared/chapterState.ts";
import { withLists } from "../../../shared/keptLists.ts";
import { newChapter } from "../../../shared/newChapter.ts";
import type { PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";
import { leaveArtifacts } from "../artifacts.ts";
import { byOrder } from "../chapters.ts";
import { BusinessException } from "../errors.ts";
import { askInTurns } from "../jsonStep.ts";
import { parseChapters } from "../parsers.ts";
import { KIND_UNIT } from "../prompts/shared.ts";
import { type ChapterOutlineDraft, uid } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";
import { planInTurns } from "./planInTurns.ts";

const CHAPTERS_AT_ONCE = 20;

/** Plans the chapters of one volume, around those that hold text. */
export const runVolumeOutline: RunFunction = async (req, project, send, signal) => {
  const volume = requireVolume(project, req);
  if (!req.overwrite) refuseIfPlanned(volume);

  const wanted = chaptersWanted(project, volume);
  if (volume.chapters.filter(holdsText).length >= wanted) {
    throw new BusinessException(`「${volume.title}」的章节都已有正文，没有要规划的。`);
  }
  const {
    found: plans,
    traces,
    endedEarly,
  } = await askInTurns(
    {
      kind: "volume-outline",
      ready: `逐章提纲就绪：${volume.title}`,
      asking: `正在规划「${volume.title}」逐章提纲`,
      askingAt: 20,
      reading: "解析章节提纲",
      unusable: "章节提纲解析失败，请重试。",
      next: planInTurns({
        whole: `全${KIND_UNIT[project.kind].volume}`,
        unit: KIND_UNIT[project.kind].chapter,
        wanted,
        atOnce: CHAPTERS_AT_ONCE,
        promptAfter: (plans) => ({
          project,
          volume: volumeWith(volume, plans),
          instruction: req.instruction,
        }),
        read: parseChapters,
      }),
    },
    send,
    signal,
  );

  send("generating", 68, "写回章节提纲");
  const { patch, planned, written, left } = await writeToProject(project.id, send, (fresh) => {
    const target = requireVolume(fresh, req);
    const { chapters, ...counts } = planAround(target.chapters, plans, volume.chapters);
    if (counts.planned.length === 0) {
      throw new BusinessException("模型没有规划到还缺提纲的章节，请重试。");
    }
    const volumes = fresh.volumes.map((each) => (each === target ? { ...each, chapters } : each));
    return { patch: { volumes }, ...counts };
  });
  await leaveArtifacts(project.id, traces, {
    kind: "chapter-outline",
    refId: volume.id,
    meta: { volumeId: volume.id, chapterCount: planned.length },
  });

  const text = planned
    .map(({ order, title, synopsis, beats }) =>
      [`第${order}章《${title}》：${synopsis}`, beats.map((beat) => `· ${beat}`).join("\n  ")].join(
        "\n  ",
      ),
    )
    .join("\n");
  const message = [
    `「${volume.title}」已生成 ${planned.length} 章提纲。`,
    written > 0 && `已有正文的 ${written} 章原样留下。`,
    left > 0 && `还有 ${left} 章没有规划到，也原样留下。`,
  ];
  const shortfall =
    endedEarly && `本卷要 ${wanted} 章，写到第 ${plans.length} 章停下了：${endedEarly}`;
  return ok(req.kind, text, message.filter(Boolean).join(""), { patch, shortfall });
};

function requireVolume(project: Project, { targetId }: PipelineRequest): Volume {
  const volume = project.volumes.find(({ id }) => id === targetId);
  if (volume) return volume;
  throw new BusinessException(
    `目标卷不存在（targetId=${targetId || "未指定"}），请先完成全书大纲。`,
  );
}

/** Only before the model is asked: a plan that has been paid for finds its place. */
function refuseIfPlanned({ title, chapters }: Volume): void {
  if (chapters.every(isPlaceholder)) return;
  throw new BusinessException(
    `「${title}」已有 ${chapters.length} 章提纲；如需重新规划，请在执行时确认覆盖（overwrite）。`,
  );
}

/** A volume that holds text isn't shortened: the chapters beyond the usual number get their plan too. */
function chaptersWanted({ target }: Project, { chapters }: Volume): number {
  const standing = chapters.some(holdsText) ? chapters.length : 0;
  return Math.max(1, target.chaptersPerVolume, standing);
}

/** What is planned so far and what is written, for the next part of a long plan. */
function volumeWith(volume: Volume, plans: readonly ChapterOutlineDraft[]): Volume {
  if (plans.length === 0) return volume;
  const { chapters } = planAround(volume.chapters, plans, volume.chapters);
  const shown = chapters.filter((chapter) => chapter.order <= plans.length || holdsText(chapter));
  return { ...volume, chapters: shown };
}

/**
 * A chapter that holds text keeps all that it has, and so does one whose synopsis was typed while the run
 * went on; the plan fills the others. Each stays the same chapter: whoever has it open types on in it.
 */
function planAround(
  standing: readonly Chapter[],
  plans: readonly ChapterOutlineDraft[],
  asked: readonly Chapter[],
): { chapters: Chapter[]; planned: Chapter[]; written: number; left: number } {
  const known = new Set(asked.map(({ id, synopsis }) => `${id} ${synopsis}`));
  const isStaying = (chapter: Chapter) =>
    holdsText(chapter) ||
    (chapter.synopsis.trim() !== "" && !known.has(`${chapter.id} ${chapter.synopsis}`));
  const inOrder = standing.toSorted(byOrder);
  const isKeepingAll = plans.length === 0 || inOrder.some(holdsText);
  const planned: Chapter[] = [];
  const places = Array.from({ length: Math.max(plans.length, inOrder.length) }, (_, place) => {
    const before = inOrder[place];
    const plan = plans[place];
    if (before && (isStaying(before) || (!plan && isKeepingAll))) return before;
    if (plan) planned.push(toChapter(plan, place + 1, before));
    return plan && planned.at(-1);
  });
  const chapters = places
    .filter((chapter) => chapter !== undefined)
    .map((chapter, place) =>
      chapter.order === place + 1 ? chapter : { ...chapter, order: place + 1 },
    );
  const written = chapters.filter(holdsText).length;
  const left = chapters.filter((chapter) => !planned.includes(chapter) && !isStaying(chapter));
  return { chapters, planned, written, left: left.length };
}

function toChapter(
  { title, synopsis, beats }: ChapterOutlineDraft,
  order: number,
  before: Chapter | undefined,
): Chapter {
  return newChapter({
    id: before?.id ?? uid("ch_"),
    title: title || `第${order}章`,
    order,
    status: "outlined",
    synopsis,
    beats,
    ...(before && withLists(before, { scenes: [], shots: [] })),
  });
}
