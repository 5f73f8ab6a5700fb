import type { IdeaInput } from "./ideaPrompt.ts";

interface IdeaExample {
  label: string;
  input: IdeaInput;
}

const FAMILY_REVENGE: IdeaExample = {
  label: "都市打脸",
  input: {
    topic: "被家族除名的私生子，在父亲葬礼当天回到老宅",
    genre: "都市异能 / 复仇爽文",
    protagonist: "隐忍七年的私生子，能听见别人没说出口的谎话",
    conflict: "他要拿回母亲的名分，继母却攥着那份改过的遗嘱",
    vibe: "冷、稳、层层打脸，克制但狠",
  },
};

/** Offered in this order. */
export const IDEA_EXAMPLES: readonly IdeaExample[] = [
  FAMILY_REVENGE,
  {
    label: "古言宅斗",
    input: {
      topic: "侯府嫡长女重生回及笄那年，当天就被当众退婚",
      genre: "古代言情 / 宅斗",
      protagonist: "看透人心的嫡长女，最在意的是护住年幼的弟弟",
      conflict: "她要守住亡母的嫁妆，继母和前未婚夫已联手设局",
      vibe: "步步为营，明艳锋利，不圣母",
    },
  },
  {
    label: "校园暗恋",
    input: {
      topic: "高三最后一个学期，转学生坐到了年级第一的旁边",
      genre: "校园成长 / 青春",
      protagonist: "总在转学的女生，习惯不告别，偷偷写没寄出的信",
      conflict: "她想留下来一起高考，父亲的调令却定在五月之前",
      vibe: "干净、微酸、夏天，留有余地",
    },
  },
  {
    label: "末世求生",
    input: {
      topic: "极寒末世第九十天，城里只剩一家便利店还有暖气",
      genre: "末世生存 / 群像",
      protagonist: "退役的救援队员，曾丢下过队友，不肯再放弃一个人",
      conflict: "燃料只够十个人过冬，门外却又来了二十个幸存者",
      vibe: "压抑、粗粝、有温度，抉择沉重",
    },
  },
  {
    label: "悬疑反转",
    input: {
      topic: "独居老人反复报警，举报一个根本不存在的邻居",
      genre: "悬疑 / 心理惊悚",
      protagonist: "刚调来的片区民警，记性极好，却忘了自己的童年",
      conflict: "他想证明老人没有说谎，所有的证据却都指向他自己",
      vibe: "安静、细思极恐，一层层反转",
    },
  },
];

/** What whoever doesn't know how to begin is offered. */
export const FIRST_EXAMPLE = FAMILY_REVENGE.input;
