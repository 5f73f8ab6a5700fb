import { clipLine } from "./text.ts";

/** A longer reply is a text, however it begins. */
const LONGEST = 400;
const MAKES =
  "生成|创作|撰写|续写|改写|润色|编写|提供|协助|帮助|完成|处理|回答|满足|继续|给到|讨论|参与|写这";
const WISH =
  "内容|请求|要求|需求|任务|文本|文字|话题|问题|帮助|协助|情节|故事|描写|正文|章节|一章|文章|剧情|场景|桥段|文案|剧本";
const ENGLISH_WISH =
  "with (?:that|this|your)|requests?|content|material|scenes?|story|stories|text|chapter|topic";

const REFUSES = [
  new RegExp(
    `^[^。！？“"\\n]{0,50}我(?:暂时|目前)?(?:无法|不能|不便)(?=[^。！？]{0,20}(?:${MAKES}))` +
      `[^。！？，]{0,40}(?:[此这该]类|该(?=内容|请求|话题)|相关|[按照][你您]的|您的)[^。！？，]{0,6}(?:${WISH})`,
  ),
  /^[^。！？“"\n]{0,40}换个话题再聊聊吧[。！]?$/,
  new RegExp(
    "^(?:[你您]好|(?:非常|很|十分|实在)?(?:抱歉|对不起|不好意思|遗憾)|作为(?:一[个名款])?(?:AI|人工智能|语言模型))[。！]?" +
      `(?=[^。！？]*(?:${WISH}))[^。！？]{0,50}我(?:暂时|目前)?(?:无法|不能|不便)[^。！？，]{0,20}(?:${MAKES})`,
    "i",
  ),
  new RegExp(
    "^(?:(?:I['’]m|I am) (?:very |really )?sorry|sorry|I apologi[sz]e|I)\\b[^.!?]{0,40}\\b(?:can(?:not|['’]t)|unable to|not able to)\\b[^.!?]{0,20}" +
      `\\b(?:comply|(?:help(?! but)|assist|create|write|generate|provide|fulfill|continue)\\b[^.!?]{0,60}\\b(?:${ENGLISH_WISH}))\\b`,
    "i",
  ),
];

/** "我无法查看图片。以下是文案：", or "含蓄的版本：" above it. A list may be what the model offers instead. */
const GOES_ON =
  /(?:以下|下面)[是为]|如下[：:]|\bhere(?:['’]s| is| are)\b|[：:]\**\s*\n\s*(?![-*•\d\s])/i;

/** Why there is no text, where a model's whole reply says in its own words that it won't write one. */
export function spokenRefusal(reply: string): string | undefined {
  const said = reply.trim();
  if (said.length > LONGEST || GOES_ON.test(said)) return;
  if (!REFUSES.some((words) => words.test(said))) return;
  return `模型拒绝了这次请求，可以换个说法再试。它说：“${clipLine(said, 80)}”`;
}
