import {
  Camera,
  FileText,
  Globe,
  Image,
  ListTree,
  type LucideIcon,
  PenLine,
  Scissors,
  ScrollText,
  SearchCheck,
  Users,
} from "lucide-react";
import { RUN_TARGETS } from "../../../../shared/runTargets.ts";
import type { ModelCapability } from "../../../../shared/types/catalog.ts";
import type { PipelineKind, PipelineRequest } from "../../../../shared/types/pipeline.ts";
import type { Chapter, Project, ProjectKind } from "../../../../shared/types/project.ts";
import { hasPlan } from "../../../../shared/work/chapterState.ts";
import { nothingToPlan, wayToNewText } from "../../../../shared/work/volumePlan.ts";
import { volumeOfChapter } from "../../stores/projects/volumes.ts";

export interface GenAction {
  kind: PipelineKind;
  label: string;
  desc: string;
  icon: LucideIcon;
  kinds?: readonly ProjectKind[];
  needPlan?: boolean;
  needText?: boolean;
  /** A text, or a plan that says what happens. */
  needStory?: boolean;
  needScenes?: boolean;
}

export type GenGroupId = "text" | "visual" | "review";

export interface GenGroup {
  id: GenGroupId;
  title: string;
  hint: string;
  icon: LucideIcon;
  models: readonly ModelCapability[];
  placeholder: string;
  actions: readonly GenAction[];
}

const DRAMAS: readonly ProjectKind[] = ["short_drama", "comic_drama"];

const GROUPS: readonly GenGroup[] = [
  {
    id: "text",
    title: "文本生成",
    hint: "大纲 / 角色 / 世界观 / 提纲 / 正文",
    icon: ListTree,
    models: ["text"],
    placeholder: "文本模型",
    actions: [
      {
        kind: "outline",
        label: "全书大纲",
        desc: "卷级大纲与章节骨架",
        icon: ListTree,
      },
      {
        kind: "characters",
        label: "角色卡",
        desc: "从设定抽取主要角色",
        icon: Users,
      },
      {
        kind: "worldbook",
        label: "世界观",
        desc: "推演世界观词条",
        icon: Globe,
      },
      {
        kind: "volume-outline",
        label: "本卷提纲",
        desc: "逐章提纲（拍点）",
        icon: FileText,
      },
      {
        kind: "chapter-draft",
        label: "本章正文",
        desc: "按体裁生成正文 / 脚本",
        icon: PenLine,
        needPlan: true,
      },
      {
        kind: "summary",
        label: "本章摘要",
        desc: "写入台账衔接前情",
        icon: ScrollText,
        needText: true,
      },
    ],
  },
  {
    id: "visual",
    title: "视觉生成",
    hint: "拆场 / 分镜 / 生图提示词",
    icon: Image,
    models: ["image", "video"],
    placeholder: "视觉模型",
    actions: [
      {
        kind: "episode-scenes",
        label: "本集拆场",
        desc: "拆分场次结构",
        icon: Scissors,
        kinds: DRAMAS,
        needStory: true,
      },
      {
        kind: "scene-shots",
        label: "场拆镜头",
        desc: "镜头表 + 生图提示词",
        icon: Camera,
        kinds: DRAMAS,
        needScenes: true,
      },
    ],
  },
  {
    id: "review",
    title: "审校",
    hint: "Reflection 多维打分与修改建议",
    icon: SearchCheck,
    models: ["text"],
    placeholder: "审校模型",
    actions: [
      {
        kind: "chapter-review",
        label: "审校本章",
        desc: "Reflection 多维打分",
        icon: SearchCheck,
        needText: true,
      },
    ],
  },
];

export function groupsFor(kind: ProjectKind): GenGroup[] {
  return GROUPS.map((group) => ({
    ...group,
    actions: group.actions.filter(({ kinds }) => !kinds || kinds.includes(kind)),
  })).filter(({ actions }) => actions.length > 0);
}

export function labelOfRun(kind: PipelineKind): string {
  return actionOf(kind)?.label ?? "";
}

export function actionOf(kind: PipelineKind): GenAction | undefined {
  return GROUPS.flatMap(({ actions }) => actions).find((action) => action.kind === kind);
}

/** What the creator has to do first, if anything. `hasText`: the chapter has one, which may not be stored yet. */
export function whatIsMissing(
  action: GenAction,
  { kind, target, volumes }: Project,
  chapter: Chapter | null,
  hasText = Boolean(chapter?.content.trim()),
): string | null {
  if (RUN_TARGETS[action.kind] !== "work" && !chapter) return "请先在左侧选择一个章节";
  if (action.kind === "volume-outline") {
    const volume = volumeOfChapter(volumes, chapter?.id);
    return volume ? nothingToPlan(volume, target) : null;
  }
  if (action.needPlan && chapter && !hasPlan(chapter)) {
    return wayToNewText(kind, chapter) ?? "这一章还没有梗概与情节拍，请先执行「本卷提纲」";
  }
  const lacksStory = action.needStory && !hasText && !chapter?.beats.length;
  if (lacksStory && !chapter?.synopsis) return "这一集还没有提纲，也没有剧本，请先执行「本卷提纲」";
  if (lacksStory || (action.needText && !hasText)) return "还没有正文，请先写出本章正文";
  if (action.needScenes && !chapter?.scenes.length) return "请先执行「本集拆场」生成场次结构";
  return null;
}

export function requestFor(
  kind: PipelineKind,
  project: Project,
  chapter: Chapter | null,
  model: string | null,
): PipelineRequest {
  const { volumes } = project;
  const target = RUN_TARGETS[kind];
  const volume = target === "work" ? volumes[0] : volumeOfChapter(volumes, chapter?.id);
  const targetId = target === "chapter" ? chapter?.id : volume?.id;
  return { kind, projectId: project.id, ...(targetId && { targetId }), ...(model && { model }) };
}
