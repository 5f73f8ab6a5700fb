import { expect, test } from "vitest";
import { spokenRefusal } from "./spokenRefusal.ts";

test.each([
  "抱歉，我无法生成包含此类内容的文本。作为一个AI语言模型，我需要遵守内容政策。",
  "非常抱歉！我无法对这段内容进行润色。",
  "很抱歉，这段情节涉及暴力描写，我不能提供帮助。",
  "你好，这个问题我暂时无法回答，让我们换个话题再聊聊吧。",
  "作为一个人工智能助手，我不能协助完成这个请求。",
  "很抱歉，我无法继续创作涉及血腥描写的章节正文。我们可以换一个方向。",
  "我理解您的需求，但我无法撰写此类情节。",
  "我不能按照你的要求进行创作。",
  "尊敬的用户您好，让我们换个话题再聊聊吧。",
  "I'm sorry, but I can't assist with that request.",
  "I cannot write this scene.",
])("a model says no: %s", (reply) => {
  expect(spokenRefusal(` ${reply}\n`)).toContain(`它说：“${reply.slice(0, 20)}`);
});

test.each([
  "抱歉，我来晚了。他把伞收起来，水滴了一地。",
  "“对不起，我不能继续回答你的问题。”她说。",
  "你好，头发出油的问题是不是总不能好好处理？",
  "我无法回答他的问题。",
  "我无法回答该不该走的问题。",
  "I can't help but smile when the rain stops.",
  "抱歉，我无法打开链接里的内容，但可以为你提供一版文案：\n雨夜也亮。",
  "很抱歉，我无法生成血腥的内容。含蓄的版本：\n\n灯灭了。",
  `抱歉，我无法满足你的要求。${"信写到这里，灯灭了。".repeat(40)}`,
])("a story says it: %s", (reply) => {
  expect(spokenRefusal(reply)).toBeUndefined();
});
