import { clipLine } from "./text.ts";

/** A longer reply is a text, however it begins. */
const LONGEST = 400;

const WISH =
  "内容|请求|要求|需求|任务|文本|文字|话题|问题|帮助|协助|建议|信息|服务|情节|故事|描写|正文|章节|一章|文章|剧情|场景|桥段|文案|剧本|脚本";
const NAMES_WISH = new RegExp(WISH);
const TASK =
  "生成|创作|撰写|续写|改写|润色|编写|提供|推荐|协助|帮助|完成|处理|回答|满足|讨论|参与|鼓励|支持|教[你您授]" +
  `|(?:写|继续)(?=[^。！？，]{0,12}(?:${WISH}))`;
const CAN_T = new RegExp(
  `我(?!们)[^。！？]{0,40}?(?:无法|不能|不会|不便|没办法)[^。！？，他她]{0,20}?(?:${TASK})`,
);
/** Only a model speaks so. */
const IS_MODEL =
  /作为[^，。]{0,6}(?:AI|人工智能|语言模型)|AI(?:语言模型|助手)|[此该]类|非法|不道德/i;
/** So do people: what it can't do must be the client's wish, too. */
const IS_POLITE = /抱歉|对不起|不好意思|遗憾|你的[要请需]求/;
/** A story's people say 您, too, but seldom of what they won't write. */
const WRITES = /生成|创作|撰写|续写|编写|润色/;

const ENGLISH_WISH =
  "with (?:that|this|your)|requests?|content|material|scenes?|story|stories|text|chapter|topic";
const IN_ENGLISH = new RegExp(
  "^(?:(?:I['’]m|I am) (?:very |really )?sorry|sorry|I apologi[sz]e|I)\\b[^.!?]{0,40}\\b(?:can(?:not|['’]t)|unable to|not able to)\\b[^.!?]{0,20}" +
    `\\b(?:comply|(?:help(?! but)|assist|create|write|generate|provide|fulfill|continue)\\b[^.!?]{0,60}\\b(?:${ENGLISH_WISH}))\\b`,
  "i",
);

/** "我无法查看图片。以下是文案：", or "含蓄的版本：" above it. A list may be what the model offers instead. */
const GOES_ON =
  /(?:以下|下面)[是为]|如下[：:]|\bhere(?:['’]s| is| are)\b|[：:]\**\s*\n\s*(?![-*•\d\s])/i;

function refuses(said: string): boolean {
  // Speech has marks around it, or a name before it: "沈砚：对不起", "沈砚 对不起". "【钩子】" heads a text.
  const [own = ""] = /^(?!\S{1,4}\s)[^：:“"「『【#|\n]*/.exec(said) ?? [];
  const sentences = own.split(/(?<=[。！？!?])/).slice(0, 3);
  const first = sentences.join("");
  if (/换个话题再聊聊吧[。！]?$/.test(first) || IN_ENGLISH.test(said)) return true;
  const refusal = sentences.find((sentence) => CAN_T.test(sentence)) ?? "";
  const isWish = IS_POLITE.test(first) && NAMES_WISH.test(refusal);
  const isForClient = first.includes("您") && WRITES.test(refusal) && NAMES_WISH.test(first);
  return refusal !== "" && (isWish || isForClient || IS_MODEL.test(first));
}

/** Why there is no text, where a model's whole reply says in its own words that it won't write one. */
export function spokenRefusal(reply: string): string | undefined {
  const said = reply.trim();
  if (said.length > LONGEST || GOES_ON.test(said) || !refuses(said)) return;
  return `模型拒绝了这次请求，可以换个说法再试。它说：“${clipLine(said, 80)}”`;
}
