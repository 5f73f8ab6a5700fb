import type { ReviewResult, Scene, Shot } from "../../../../shared/types/project.ts";
import { uid } from "../frame/uid.ts";

// What the preview's runs write, whatever the work.

export const DRAFT_TEXT = `天还没亮，林尘在剑阶上醒来，肩头落了一层薄霜。

"林尘，内门试炼，点到你了。"传令的弟子站在石阶尽头，名册都懒得合上。

他扶着石壁起身，左腕的胎记烫了一下，像有人在里面轻轻叩门。

"对手是王腾。"苏瑶等在转角处，把一截新编的剑穗塞进他手里，"他上个月刚断了别人三根肋骨。"

"嗯。"林尘把剑穗系上木剑，打了一个死结。

"你就不问问他的弱点？"

"不用。"他抬头看了一眼山顶，云海正被朝阳烧出一道口子，"他从来没有输过，这就是弱点。"

苏瑶怔住，再想说什么，他已经走远了。

试炼场的铜钟敲响第一声，看台上的哄笑像潮水一样漫下来。有人喊他废柴，有人往台上扔铜钱。

林尘弯腰捡起一枚，放在擂台边，然后握紧木剑，一步踏了进去。`;

export const outlineText = (title: string, chapterCount: number) => `# 《${title}》全书大纲

## 第一卷 · 剑冢惊蛰

- **压**：外门大比受辱，林尘被罚夜守剑冢
- **小扬**：剑祖残识苏醒，他借来第一息剑意
- **压**：黑袍人现身，点破三年前的旧案
- **爆**：内门试炼，一剑震断对手的本命剑

## 第二卷 · 内门风雷

…

> 已按目标规模补齐章节骨架（共 ${chapterCount} 章）。`;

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

export function sampleScenes(characterId: string): Scene[] {
  const shared = { timeOfDay: "夜", characterIds: [characterId] };
  return [
    {
      id: uid("sc"),
      order: 1,
      title: "旧宅 · 雪夜",
      location: "顾家旧宅 · 夜 · 外",
      synopsis: "闪回：顾晚跪在雪地里，旧宅的大门在她面前关上。",
      ...shared,
    },
    {
      id: uid("sc"),
      order: 2,
      title: "阁楼 · 布局",
      location: "出租屋阁楼 · 夜 · 内",
      synopsis: "顾晚对着满墙证据，写下三年之约的第一个日期。",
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

export function sampleShots(sceneId: string): Shot[] {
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
      actionSummary: "顾晚抬起头，泪痕已经结成了霜。",
      dialogue: "顾晚：三年，我会亲手敲开这扇门。",
      visualPrompt: "young woman looking up, frozen tears, falling snow, handheld",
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
