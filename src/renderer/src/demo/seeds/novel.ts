import type { ContinuityEntry, Project } from "../../../../shared/types/project.ts";
import { newChapter } from "../../../../shared/work/newChapter.ts";
import { daysAgo, hoursAgo } from "../frame/time.ts";
import { uid } from "../frame/uid.ts";
import { seedCharacters } from "./characters.ts";

const FIRST = "第一章 · 废柴与剑冢";
const SECOND = "第二章 · 剑冢夜话";

const NOVEL_CH2_CONTENT = `夜色压下来的时候，剑冢里的剑开始低鸣。

林尘背靠着断碑坐下，掌心的血还没有干，左腕那道胎记却一寸寸地烫了起来。

"三百年了，总算来了个喘气的。"一个苍老的声音在脑海里响起，"小子，你的剑呢？"

"断了。"林尘说，"三年前，和经脉一起断的。"

那声音沉默片刻，忽然笑了："断得好。不断，你握不住我这一柄。"

话音刚落，满山残剑齐齐转向，剑尖一致指着冢外。月光下，一个黑袍人不知站了多久。

"你不好奇吗？"黑袍人慢慢地问，"三年前那杯茶，是谁端给你的？"

林尘没有回答。他看见对方的袖口垂着一截褪色的剑穗，和苏瑶送他的那一条一模一样。

"想知道，就活着走出内门试炼。"黑袍人抛下半枚令牌，转身没入雾里，"到那时，我亲口告诉你。"

林尘弯腰拾起令牌，攥进掌心。他没有说话，身后的万剑却替他应了一声长鸣。`;

function seedContinuity(): ContinuityEntry[] {
  return [
    {
      id: uid("ct"),
      type: "foreshadow",
      chapterRef: FIRST,
      description: "林尘左腕剑形胎记的真正来历",
      status: "open",
    },
    {
      id: uid("ct"),
      type: "foreshadow",
      chapterRef: SECOND,
      description: "黑袍人留下的半枚令牌，另外半枚在谁手里",
      status: "open",
    },
    {
      id: uid("ct"),
      type: "state",
      chapterRef: FIRST,
      description: "苏瑶所赠的剑穗能够传讯，第二章已经揭示",
      status: "resolved",
      resolvedAt: SECOND,
    },
  ];
}

export function seedNovel(): Project {
  return {
    id: "proj-xuantian",
    kind: "novel",
    title: "玄天觉醒",
    premise:
      "被视为废柴的外门弟子林尘，在宗门剑冢唤醒了剑祖的残识，从此一剑一剑讨回三年前被夺走的一切。",
    target: { volumes: 5, chaptersPerVolume: 40, wordsPerChapter: 2400 },
    characters: seedCharacters(true),
    worldbook: [
      {
        id: uid("wb"),
        key: "玄天宗",
        content: "弟子分外门、内门、真传三等，后山剑冢埋着历代断剑，入夜之后严禁踏入。",
      },
      {
        id: uid("wb"),
        key: "第一卷时间线",
        content: "林尘十三岁入宗，如今十六岁；本卷每章推进一到三天。",
      },
    ],
    styleBible: {
      globalStyle: "冷峻克制的东方玄幻，情绪按「压—小扬—压—爆」推进，每章结尾留一个钩子。",
      cameraLanguage: "（长篇小说不使用镜头语言）",
      artDirection: "水墨底色里只留一点朱红，剑光冷白，夜景多雾。",
    },
    volumes: [
      {
        id: "vol-1",
        title: "第一卷 · 剑冢惊蛰",
        order: 1,
        premise: "林尘从人人可欺的外门废柴，走到内门试炼的擂台中央。",
        chapters: [
          newChapter({
            id: "chap-1",
            title: FIRST,
            order: 1,
            status: "outlined",
            synopsis: "林尘当众受辱，被罚入剑冢，意外唤醒了剑祖残识。",
            beats: [
              "外门大比当众受辱",
              "苏瑶暗中送来剑穗",
              "被罚独自夜守剑冢",
              "胎记发烫，万剑低鸣",
            ],
          }),
          newChapter({
            id: "chap-2",
            title: SECOND,
            order: 2,
            status: "drafted",
            synopsis: "剑祖残识开口，黑袍人现身点破三年前的旧案。",
            beats: [
              "残识开口试探林尘",
              "说出断剑断脉的旧事",
              "黑袍人现身点破旧案",
              "半枚令牌与无声回应",
            ],
            content: NOVEL_CH2_CONTENT,
            summary: "林尘与剑祖残识相认，黑袍人留下半枚令牌，约他在内门试炼之后听真相。",
            wordCount: 486,
            review: {
              score: 82,
              dimensions: [
                { name: "情绪节奏", score: 85, comment: "压得住，收尾有力" },
                { name: "人物一致性", score: 80, comment: "林尘的寡言很稳" },
                { name: "信息密度", score: 78, comment: "旧案线索略显集中" },
                { name: "爽点密度", score: 84, comment: "万剑齐鸣很提气" },
              ],
              issues: ["黑袍人的台词偏多", "「剑鸣如潮」与第一章的比喻重复"],
              suggestion: "把黑袍人的第二段台词删去一半，让那截剑穗自己说话。",
            },
          }),
          newChapter({
            id: "chap-3",
            title: "第三章 · 内门试炼",
            order: 3,
            synopsis: "内门试炼开场，林尘第一次在人前拔剑。",
          }),
        ],
      },
    ],
    continuity: seedContinuity(),
    artifacts: [],
    createdAt: daysAgo(12),
    updatedAt: hoursAgo(3),
  };
}
