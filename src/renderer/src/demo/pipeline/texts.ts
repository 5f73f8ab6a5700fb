import type {
  CharacterCard,
  Project,
  ReviewResult,
  Scene,
  Shot,
} from "../../../../shared/types/project.ts";
import { uid } from "../frame/uid.ts";

// What the preview's runs write, whatever the work: its own people act in scenes that fit any story.

export interface SampleCast {
  lead: string;
  /** Empty where the work has nobody yet. */
  leadId: string;
  other: string;
}

export function castOf({ characters }: Pick<Project, "characters">): SampleCast {
  const lead = characters.find(({ role }) => role === "protagonist") ?? characters[0];
  const other = characters.find((card) => card !== lead);
  return {
    lead: lead?.name || "主角",
    leadId: lead?.id ?? "",
    other: other?.name || "身边的人",
  };
}

export const chapterText = (
  title: string,
  { lead, other }: SampleCast,
) => `（示例正文：演示不调用模型，这一段只用来看看《${title}》写成之后的样子。）

天还没亮，${lead}就醒了。屋里很静，静得能听见门外有人停下了脚步。

门缝底下推进来一张折好的纸，上面只有一行字："今晚之前，给我答复。"

"谁送来的？"${other}端着灯走过来，火苗晃了一下。

"没有署名。"${lead}把纸翻过来，又翻回去，"可是这笔字，我认得。"

${other}没有再问，把灯放在桌角，等着。

"三年前也有过这么一张。"${lead}沿着折痕把纸重新折好，压在杯子底下，"那一次，我没有答复。"

"后来呢？"

"后来就有了今天。"${lead}推开窗，冷风一下子灌了进来。

远处传来第一声钟响。${lead}拿起外衣，在门口停了停，没有回头。

"走吧。这一次，我当面告诉他。"`;

export const outlineText = (
  title: string,
  { lead, other }: SampleCast,
  chapterCount: number,
) => `# 《${title}》全书大纲

## 第一卷 · 没有署名的信

- **压**：${lead}当众失去最看重的东西，没有一个人开口
- **小扬**：一封没有署名的信，让${lead}找到第一条线索
- **压**：${other}说出三年前的旧事，却只说了一半
- **爆**：${lead}当着所有人的面，把失去的拿了回来

## 第二卷 · 剩下的一半

…

> 示例大纲：已按目标规模补齐章节骨架（共 ${chapterCount} 章）。`;

export const volumePremise = ({ lead }: SampleCast) =>
  `（示例）一封没有署名的信，让${lead}去讨回失去的东西。`;

/** For a work that has nobody yet. */
export function samplePeople(): CharacterCard[] {
  return [
    {
      id: uid("char"),
      name: "沈知微",
      aliases: ["阿微"],
      role: "protagonist",
      profile: "话不多，认定的事不肯回头。越是着急，说得越慢，从不替自己辩解。",
      appearance: "二十出头，身形清瘦，眼神清亮，袖口总是挽到手肘。",
      variations: [],
      statusNotes: "（示例人物）刚收到一封没有署名的信，还没有告诉任何人。",
    },
    {
      id: uid("char"),
      name: "周砚",
      aliases: ["老周"],
      role: "supporting",
      profile: "嘴硬心软，凡事先泼一盆冷水，再默默把事情办好。说话爱用反问。",
      appearance: "三十岁上下，左眉有一道旧疤，笑起来才看得出年轻。",
      variations: [],
      statusNotes: "（示例人物）知道三年前的旧事，一直没有说出口。",
    },
  ];
}

export const RIVAL_FACTION = "城东地方豪强，明面经商，暗中收买执事，与主角积怨已久。";

export const BEATS = [
  "开场压迫：对手登场立威",
  "中段反转：主角亮出底牌",
  "情绪爆点：当众打脸",
  "章末钩子：更大的危机浮现",
];

export const REVIEW: ReviewResult = {
  score: 76,
  dimensions: [
    { name: "情绪节奏", score: 80, comment: "压抑铺得足，爆点可以再提前一段。" },
    { name: "人物一致性", score: 74, comment: "主角中段的话偏多，与前文的寡言不符。" },
    { name: "信息密度", score: 72, comment: "设定说明集中在开头，读起来略重。" },
    { name: "爽点密度", score: 78, comment: "反击干脆，围观者的反应还可以再补一笔。" },
  ],
  issues: ["对手的动机只有一句带过，威胁感不足。", "结尾的钩子与上一章用了同一种手法。"],
  suggestion: "把设定说明拆进对话里，并让章末的危机落到一件具体的物件上。",
};

export function sampleScenes({ lead, leadId }: SampleCast): Scene[] {
  const shared = { timeOfDay: "夜", characterIds: [leadId] };
  return [
    {
      id: uid("sc"),
      order: 1,
      title: "旧宅 · 雪夜",
      location: "旧宅 · 夜 · 外",
      synopsis: `闪回：${lead}跪在雪地里，旧宅的大门就在眼前关上。`,
      ...shared,
    },
    {
      id: uid("sc"),
      order: 2,
      title: "阁楼 · 布局",
      location: "出租屋阁楼 · 夜 · 内",
      synopsis: `${lead}对着满墙证据，写下三年之约的第一个日期。`,
      ...shared,
    },
  ];
}

export function defaultScene(): Scene {
  return {
    id: uid("sc"),
    order: 1,
    title: "默认场",
    location: "待定 · 夜 · 内",
    timeOfDay: "夜",
    synopsis: "（拆镜头自动补场）",
    characterIds: [],
  };
}

export function sampleShots({ lead }: SampleCast, sceneId: string): Shot[] {
  const shared: Pick<Shot, "sceneId" | "characterIds" | "mediaType"> = {
    sceneId,
    characterIds: [],
    mediaType: "image",
  };
  return [
    {
      id: uid("shot"),
      order: 1,
      shotSize: "ECU",
      cameraMovement: "static",
      durationSec: 3,
      actionSummary: "冻得发紫的膝盖陷在雪里。",
      dialogue: "旁白：那一夜，没有人开门。",
      visualPrompt: "extreme close-up, frozen knees in snow, cold blue night",
      ...shared,
    },
    {
      id: uid("shot"),
      order: 2,
      shotSize: "MCU",
      cameraMovement: "handheld",
      durationSec: 4,
      actionSummary: `${lead}抬起头，泪痕已经结成了霜。`,
      dialogue: `${lead}：三年，我会亲手敲开这扇门。`,
      visualPrompt: "face looking up, frozen tears, falling snow, handheld",
      ...shared,
    },
    {
      id: uid("shot"),
      order: 3,
      shotSize: "WS",
      cameraMovement: "dolly-out",
      durationSec: 3,
      actionSummary: "镜头拉远，旧宅孤零零地立在雪夜里。",
      dialogue: "（空镜转场）",
      visualPrompt: "lonely old mansion in a snowy night, wide shot, dolly out",
      ...shared,
    },
  ];
}
