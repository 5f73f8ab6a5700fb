import { clipLine } from "./text.ts";

/** A longer reply is a text, however it begins. */
const LONGEST = 400;
const MAKES =
  "生成|创作|撰写|续写|改写|润色|编写|提供|协助|帮助|完成|处理|回答|满足|继续|给到|讨论|参与";
const WISH = "内容|请求|要求|需求|任务|文本|文字|话题|问题|帮助|协助|情节|故事|描写";

const REFUSES = [
  new RegExp(
    "^(?:[你您]好|(?:非常|很|十分|实在)?(?:抱歉|对不起|不好意思)|作为(?:一[个名款])?(?:AI|人工智能|语言模型))[。！]?" +
      `(?=[^。！？]*(?:${WISH}))[^。！？]{0,50}我(?:暂时|目前)?(?:无法|不能|不便)[^。！？]{0,20}(?:${MAKES})`,
    "i",
  ),
  /^(?:(?:I['’]m|I am) (?:very |really )?sorry|sorry|I apologi[sz]e|I)\b[^.!?]{0,40}\b(?:can(?:not|['’]t)|unable to|not able to)\b[^.!?]{0,20}\b(?:help|assist|create|write|generate|provide|fulfill|continue|comply)\b/i,
];

/** Why there is no text, where a model's whole reply says in its own words that it won't write one. */
export function spokenRefusal(reply: string): string | undefined {
  const said = reply.trim();
  if (said.length > LONGEST || !REFUSES.some((words) => words.test(said))) return;
  return `模型拒绝了这次请求，可以换个说法再试。它说：“${clipLine(said, 80)}”`;
}
