import { PROJECT_KIND_META } from "../../../../shared/kinds.ts";
import { type KindWorkingOn, RUN_TARGETS } from "../../../../shared/runTargets.ts";
import { countNonBlank } from "../../../../shared/text.ts";
import type {
  PipelineKind,
  PipelineRequest,
  PipelineResult,
} from "../../../../shared/types/pipeline.ts";
import type { Chapter, Project, Volume } from "../../../../shared/types/project.ts";
import { isOnlyPlanned, isPlannedVolume } from "../../../../shared/work/chapterState.ts";
import { withLists } from "../../../../shared/work/keptLists.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { db } from "../frame/db.ts";
import { uid } from "../frame/uid.ts";
import { nextTime } from "../projects/changeStored.ts";
import {
  BEATS,
  castOf,
  chapterText,
  defaultScene,
  outlineText,
  REVIEW,
  RIVAL_FACTION,
  samplePeople,
  sampleScenes,
  sampleShots,
  volumePremise,
} from "./texts.ts";

type Outcome = Pick<PipelineResult, "text" | "message" | "review">;

/** Writes into the given records, which are a copy, and tells what it wrote. */
type Write<Target> = (target: Target, project: Project) => Outcome;

const CHAPTERS_AT_ONCE = 6;

const ofProject: Record<KindWorkingOn<"work" | "volume">, Write<Volume | undefined>> = {
  outline(volume, project) {
    const { chaptersPerVolume } = project.target;
    const { unit } = PROJECT_KIND_META[project.kind];
    const cast = castOf(project);
    const before = chaptersOf(project).length;
    const wanted = Math.min(CHAPTERS_AT_ONCE, chaptersPerVolume);
    if (volume && !isPlannedVolume(volume)) volume.premise = volumePremise(cast);
    while (volume && volume.chapters.length < wanted) {
      const order = volume.chapters.length + 1;
      const title = `${order}. 第${order}${unit}（新）`;
      volume.chapters.push(newChapter({ id: uid("chap"), title, order }));
    }
    return {
      text: outlineText(project.title, cast, Math.max(before, chaptersPerVolume)),
      message: "大纲已生成，章节骨架已写回。",
    };
  },

  characters(_, project) {
    const { characters } = project;
    if (characters.length === 0) characters.push(...samplePeople());
    const lines = characters
      .slice(0, 2)
      .map(
        ({ name, aliases, profile }) =>
          `- **${name}** · ${aliases.join("/") || "—"} — ${profile.slice(0, 40)}…`,
      );
    return {
      text: under("## 角色卡生成", lines),
      message: `角色卡已更新（共 ${characters.length} 张）。`,
    };
  },

  worldbook(_, { kind, worldbook }) {
    const key = `势力·${kind === "novel" ? "王家" : "陆氏联盟"}`;
    worldbook.push({ id: uid("wb"), key, content: RIVAL_FACTION });
    const lines = worldbook.map((entry) => `- **${entry.key}**：${entry.content.slice(0, 30)}…`);
    return {
      text: under("## 世界观词条", lines),
      message: `世界观已更新（共 ${worldbook.length} 条）。`,
    };
  },

  "volume-outline"(volume) {
    const chapters = volume?.chapters ?? [];
    for (const chapter of chapters) {
      if (chapter.beats.length === 0) {
        chapter.beats = [...BEATS];
        chapter.synopsis ||= "（示例提纲）压迫 → 反转 → 爆点 → 钩子";
      }
      if (chapter.status === "idea") chapter.status = "outlined";
    }
    const lines = chapters
      .slice(0, 6)
      .map(({ title, synopsis }, index) => `**${index + 1}. ${title}** — ${synopsis}`);
    return {
      text: [`## ${volume?.title ?? "卷"} · 逐章提纲`, ...lines].join("\n\n"),
      message: "逐章提纲已写回。",
    };
  },

  "idea-expand": () => ({ text: "（自由扩写产物）", message: "灵感扩写完成。" }),
};

const ofChapter: Record<KindWorkingOn<"chapter">, Write<Chapter>> = {
  "chapter-draft"(chapter, project) {
    const text = chapterText(project.title, castOf(project));
    chapter.content = [text, chapter.content].filter(Boolean).join("\n\n");
    chapter.wordCount = countNonBlank(chapter.content);
    if (isOnlyPlanned(chapter)) chapter.status = "drafted";
    return {
      text: `${text.slice(0, 260)}…`,
      message: `本章正文已生成（约 ${chapter.wordCount} 字）。`,
    };
  },

  "chapter-review"(chapter) {
    chapter.review = REVIEW;
    chapter.status = "reviewed";
    const lines = REVIEW.dimensions.map(
      ({ name, score, comment }) => `- ${name}：${score} — ${comment}`,
    );
    return {
      text: under(`## 审校报告 · ${chapter.title}\n\n**综合分 ${REVIEW.score}**`, lines),
      message: "审校完成，报告已写入章节。",
      review: REVIEW,
    };
  },

  summary(chapter) {
    chapter.summary = `${chapter.summary || chapter.synopsis}（摘要已更新：含台账衔接信息）`;
    return { text: `> ${chapter.summary}`, message: "本章摘要已写入，台账已同步。" };
  },

  "episode-scenes"(chapter, project) {
    const scenes = sampleScenes(castOf(project));
    Object.assign(chapter, withLists(chapter, { scenes, shots: [] }));
    const lines = chapter.scenes.map(
      ({ order, title, location, synopsis }) =>
        `- **场${order}·${title}**（${location}）：${synopsis}`,
    );
    return { text: under("## 拆场结果", lines), message: "场次表已写回本集。" };
  },

  "scene-shots"(chapter, project) {
    const [scene = defaultScene()] = chapter.scenes;
    const scenes = chapter.scenes.length > 0 ? chapter.scenes : [scene];
    const shots = sampleShots(castOf(project), scene.id);
    Object.assign(chapter, withLists(chapter, { scenes, shots }));
    const count = chapter.shots.length;
    return {
      text: under("## 镜头表", [`共 ${count} 镜：ECU 冻膝 → MCU 立誓 → WS 空镜转场。`]),
      message: "镜头表已写回本集（含英文生图提示词）。",
    };
  },
};

/** Writes the run's result into the stored project, in one step. */
export function applyPipelineResult({
  kind,
  projectId,
  targetId,
}: PipelineRequest): PipelineResult {
  const failed = (message: string) => ({ kind, ok: false, text: "", message });
  const { projects } = db;
  const project = projects.find(({ id }) => id === projectId);
  if (!project) return failed("未找到目标作品");

  let outcome: Outcome;
  if (worksOnChapter(kind)) {
    const chapter = chaptersOf(project).find((candidate) =>
      targetId ? candidate.id === targetId : isOnlyPlanned(candidate),
    );
    if (!chapter) return failed("未找到目标章节");
    outcome = ofChapter[kind](chapter, project);
  } else {
    const volume = project.volumes.find(({ id }) => id === targetId) ?? project.volumes[0];
    outcome = ofProject[kind](volume, project);
  }
  project.updatedAt = nextTime(project.updatedAt);
  db.projects = projects;
  return { kind, ok: true, ...outcome };
}

function worksOnChapter(kind: PipelineKind): kind is KindWorkingOn<"chapter"> {
  return RUN_TARGETS[kind] === "chapter";
}

function chaptersOf({ volumes }: Project): Chapter[] {
  return volumes.flatMap(({ chapters }) => chapters);
}

function under(heading: string, lines: string[]): string {
  return [heading, "", ...lines].join("\n");
}
