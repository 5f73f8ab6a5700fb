import { NUMERAL } from "../../../shared/chineseNumbers.ts";
import { fingerprint } from "../../../shared/fingerprint.ts";
import type { PipelineRequest } from "../../../shared/types/pipeline.ts";
import type { Chapter, Project, Volume } from "../../../shared/types/project.ts";
import { byOrder, chaptersInReadingOrder } from "../../../shared/work/chapterNumbers.ts";
import { hasPlan, holdsAnything, isPlaceholder } from "../../../shared/work/chapterState.ts";
import { withLists } from "../../../shared/work/keptLists.ts";
import { noFindings } from "../../../shared/work/keptTexts.ts";
import { newChapter } from "../../../shared/work/newChapter.ts";
import {
  nothingToPlan,
  type OpenChapter,
  openChapters,
  type Stays,
  stayingChapters,
  wantedChapters,
  whatStays,
} from "../../../shared/work/volumePlan.ts";
import { runState } from "../../base/runState.ts";
import { leaveArtifacts } from "../artifacts.ts";
import { BusinessException } from "../errors.ts";
import { parseChapters } from "../parsers.ts";
import { endingOf, KIND_UNIT } from "../prompts/shared.ts";
import type { PromptSection } from "../prompts/types.ts";
import { type ChapterOutlineDraft, uid } from "../records.ts";
import { ok } from "../results.ts";
import type { RunFunction } from "../run.ts";
import { writeToProject } from "../writeBack.ts";
import { planInTurns } from "./planInTurns.ts";

const CHAPTERS_AT_ONCE = 20;

const waiting = runState(() => new Map<string, readonly ChapterOutlineDraft[]>());

/** Plans the chapters of one volume, around those that hold text. */
export const runVolumeOutline: RunFunction = async (req, project, send, signal) => {
  const volume = requireVolume(project, req);
  const { volume: whole, chapter: unit } = KIND_UNIT[project.kind];
  const nothing = nothingToPlan(volume, project.target);
  if (nothing) throw new BusinessException(`${nothing}。`);

  const stays = whatStays(volume, project.target, req.resume && !req.overwrite);
  const open = openChapters(volume, project.target, stays);
  const chaptersPerVolume = wantedChapters(volume, project.target);
  const told = { ...project, target: { ...project.target, chaptersPerVolume } };
  const isReplacing = volume.chapters.some((chapter) => hasPlan(chapter) && !stays(chapter));
  if (!req.overwrite && (isReplacing || !req.resume)) refuseIfPlanned(volume, unit);
  const {
    found: plans,
    traces,
    endedEarly,
    isWaiting,
    onStored,
  } = await planInTurns(
    {
      kind: "volume-outline",
      ready: `逐章提纲就绪：${volume.title}`,
      asking: `正在规划「${volume.title}」逐章提纲`,
      askingAt: 20,
      reading: "解析章节提纲",
      unusable: "章节提纲解析失败，请重试。",
      whole: `全${whole}`,
      unit,
      numbers: open.map(({ number }) => number),
      standing: volume.chapters.filter(stays).map(({ order }) => order),
      atOnce: CHAPTERS_AT_ONCE,
      promptAfter(plans) {
        const soFar = volumeSoFar(volume, open, plans, stays);
        const about = lastEnding(project, soFar, open[plans.length]?.number);
        return { project: told, volume: soFar, instruction: req.instruction, about };
      },
      read: parseChapters,
      isReplacing,
      waiting: waiting(),
    },
    req,
    send,
    signal,
  );

  send("generating", 68, "写回章节提纲");
  const staysNow = staysSince(volume, stays);
  const change = (fresh: Project) => {
    const target = requireVolume(fresh, req);
    const { planned, others } = planAround(target, open, plans, staysNow);
    if (planned.length === 0) {
      throw new BusinessException("要规划的章节在此期间都写上了正文或梗概，原样留下。");
    }
    const chapters = [...planned, ...others].toSorted(byOrder);
    const volumes = fresh.volumes.map((each) => (each === target ? { ...each, chapters } : each));
    return { patch: { volumes }, planned, others };
  };
  const written = isWaiting ? null : await writeToProject(project.id, send, signal, change);
  if (written) onStored();
  const { planned, others } = written ?? planAround(volume, open, plans, stays);
  await leaveArtifacts(project.id, traces, {
    kind: "chapter-outline",
    refId: volume.id,
    meta: { volumeId: volume.id, chapterCount: planned.length },
  });

  const text = planned
    .map(({ order, title, synopsis, beats }) =>
      [
        `第${order}${unit}《${title}》：${synopsis}`,
        beats.map((beat) => `· ${beat}`).join("\n  "),
      ].join("\n  "),
    )
    .join("\n");
  const staying = stayingChapters(others, unit, stays);
  const left = others.filter((each) => !stays(each)).length;
  // The next try goes on with them.
  const advice = endedEarly ? "" : "，不要的可以删除";
  const message = written
    ? [
        `「${volume.title}」已生成 ${planned.length} ${unit}提纲。`,
        staying && `${staying}原样留下。`,
        left > 0 && `还有 ${left} ${unit}没有规划到，也原样留下${advice}。`,
      ]
    : [`「${volume.title}」原来的提纲没有动。`];
  const shortfall =
    endedEarly &&
    `要规划 ${open.length} ${unit}，写到第 ${planned.at(-1)?.order} ${unit}停下了：${endedEarly}`;
  return ok(req.kind, text, message.filter(Boolean).join(""), { patch: written?.patch, shortfall });
};

function requireVolume(project: Project, { targetId }: PipelineRequest): Volume {
  const volume = project.volumes.find(({ id }) => id === targetId);
  if (volume) return volume;
  throw new BusinessException(
    `目标卷不存在（targetId=${targetId || "未指定"}），请先完成全书大纲。`,
  );
}

/** Only before the model is asked: a plan that has been paid for finds its place. */
function refuseIfPlanned({ title, chapters }: Volume, unit: string): void {
  if (chapters.every(isPlaceholder)) return;
  throw new BusinessException(
    `「${title}」已有 ${chapters.length} ${unit}提纲；如需重新规划，请在执行时确认覆盖（overwrite）。`,
  );
}

/** What is planned so far and what stays: the model isn't told what it replaces. */
function volumeSoFar(
  volume: Volume,
  open: readonly OpenChapter[],
  plans: readonly ChapterOutlineDraft[],
  stays: Stays,
): Volume {
  const { planned, others } = planAround(volume, open, plans, stays);
  const chapters = [...planned, ...others.filter(stays)].toSorted(byOrder);
  return { ...volume, chapters };
}

/** How the text before a chapter ends, unless only a plan stands there: a summary may be older than that. */
function lastEnding(project: Project, volume: Volume, next = 0): PromptSection[] {
  const before = project.volumes.filter(({ order }) => order < volume.order);
  const chapters = volume.chapters.filter(({ order }) => order < next);
  const last = chaptersInReadingOrder({
    volumes: [...before, { ...volume, chapters }],
  }).findLast(holdsAnything);
  if (!last?.content.trim()) return [];
  return [{ title: `《${last.title}》的结尾`, body: endingOf(last.content) }];
}

/** Also a synopsis that was typed since the plan was asked for stays. */
function staysSince({ chapters }: Volume, stays: Stays): Stays {
  const known = new Set(chapters.map(({ id, synopsis }) => `${id} ${synopsis}`));
  return (chapter) =>
    stays(chapter) ||
    (chapter.synopsis.trim() !== "" && !known.has(`${chapter.id} ${chapter.synopsis}`));
}

/**
 * Lays each plan into the chapter that it was made for. Each stays the same chapter: whoever has it open
 * types on in it.
 */
function planAround(
  { chapters }: Volume,
  open: readonly OpenChapter[],
  plans: readonly ChapterOutlineDraft[],
  stays: Stays,
): { planned: Chapter[]; others: Chapter[] } {
  const end = open.at(-1)?.number ?? 0;
  const planned = plans.flatMap((plan, place) => {
    const { id, number } = open[place] ?? { number: end + 1 + place - open.length };
    const chapter =
      chapters.find((each) => each.id === id) ?? chapters.find(({ order }) => order === number);
    return chapter && stays(chapter) ? [] : [toChapter(plan, number, chapter)];
  });
  const ids = new Set(planned.map(({ id }) => id));
  return { planned, others: chapters.filter(({ id }) => !ids.has(id)) };
}

/** A number in the title, though nobody asks for one. "第三集团军" has none. */
const NUMBER = new RegExp(
  `^第\\s*(?:\\d+(?=\\s*[章集话])|${NUMERAL}+(?=\\s*[章集话](?!\\p{L})))`,
  "u",
);

function toChapter(
  { title, synopsis, beats }: ChapterOutlineDraft,
  order: number,
  before: Chapter | undefined,
): Chapter {
  const chapter = before ?? newChapter({ id: uid("ch_"), title, order });
  return {
    ...chapter,
    title: title.replace(NUMBER, `第${order}`) || `第${order}章`,
    order,
    status: "outlined",
    synopsis,
    planned: fingerprint(synopsis),
    beats,
    // The text that a run read is gone.
    ...noFindings(),
    ...withLists(chapter, { scenes: [], shots: [] }),
  };
}
