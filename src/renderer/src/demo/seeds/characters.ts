import type { CharacterCard } from "../../../../shared/types/project.ts";
import { uid } from "../frame/uid.ts";

/** The cast of the novel, or else of the short drama. */
export function seedCharacters(novel: boolean): CharacterCard[] {
  return novel ? novelCast() : dramaCast();
}

function novelCast(): CharacterCard[] {
  return [
    {
      id: "char-linchen",
      name: "林尘",
      aliases: ["小尘", "玄天第一废柴"],
      role: "protagonist",
      profile: "隐忍而倔强，认准的事不肯回头。话少，句子短，受辱时先笑一下，从不替自己辩解。",
      appearance: "十六岁，身形清瘦，左腕有一道暗红色的剑形胎记。",
      variations: [
        {
          id: uid("var"),
          label: "日常装",
          description: "洗得发白的灰布外门弟子服，腰间别一柄木剑",
        },
        { id: uid("var"), label: "觉醒战装", description: "黑衣束发，剑纹自左腕亮起，蔓延到肩头" },
      ],
      statusNotes: "剑祖残识刚刚苏醒，只能借用一息剑意，用过便会脱力。",
    },
    {
      id: "char-suyao",
      name: "苏瑶",
      aliases: ["苏师姐"],
      role: "supporting",
      profile: "外冷内热，最重规矩，也最见不得不公。说话先讲道理，急了才会直呼对方的名字。",
      appearance: "十七岁，眉目清冷，长发用一支白玉簪高高束起。",
      variations: [
        { id: uid("var"), label: "宗门装", description: "月白色内门弟子服，袖口绣银线流云" },
      ],
      statusNotes: "她在暗中追查三年前的旧案，还没有把剑穗的事告诉林尘。",
    },
    {
      id: "char-heipao",
      name: "黑袍人",
      aliases: ["「尊上」"],
      role: "antagonist",
      profile: "耐心极好，喜欢看人自己走进局里。语速很慢，总是用反问来回答别人的问题。",
      appearance: "终年罩在宽大的黑袍里，只露出一双没有温度的眼睛。",
      variations: [],
      statusNotes: "他在剑冢留下半枚令牌，等着林尘自己找上门去。",
    },
  ];
}

function dramaCast(): CharacterCard[] {
  return [
    {
      id: "char-guwan",
      name: "顾晚",
      aliases: ["晚晚"],
      role: "protagonist",
      profile: "冷静克制，越是愤怒声音越轻。习惯先让对方把话说满，再用证据一句一句地还回去。",
      appearance: "二十五岁，身形纤细，眼神清亮，笑的时候眼底没有笑意。",
      variations: [
        { id: uid("var"), label: "落魄期", description: "素色旧大衣，头发随意挽起，脸上不施粉黛" },
        {
          id: uid("var"),
          label: "复仇归来",
          description: "正红色西装，利落短发，耳畔一枚钻石耳钉",
        },
      ],
      statusNotes: "婚礼当天，她手里的第一份证据已经当着直播镜头放了出去。",
    },
    {
      id: "char-luting",
      name: "陆霆骁",
      aliases: ["陆总"],
      role: "antagonist",
      profile: "自负而多疑，把感情也当成生意。说话爱下命令，被逼到墙角时会突然放软语气。",
      appearance: "二十八岁，高大英挺，永远一身剪裁考究的深色西装。",
      variations: [],
      statusNotes: "他以为顾家已经一无所有，还不知道担保书在谁的手里。",
    },
  ];
}
