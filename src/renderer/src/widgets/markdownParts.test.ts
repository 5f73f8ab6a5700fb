import { createElement } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import ReactMarkdown from "react-markdown";
import { expect, test } from "vitest";
import { markdownParts } from "./markdownParts.ts";

const REPLY = `# 第一集

雨夜。*沈砚*推开灯塔的门，
翻开名册。

　　缩进的一段。

> 他没有回头。

> 潮声退远了。

- 场景一

  门外有人。

- 场景二
  \`\`\`json
  { "a": 1 }

  { "b": 2 }
  \`\`\`

**人物**

1. 沈砚
2. 林间

10. 守灯人

- \`\`\`
  第一行

  第二行
  \`\`\`

\`\`\`\`md
没有结束

\`\`\`
还没有结束

\`\`\`\`

    一段代码

    同一段代码

2024 年的雨。

* * *

-- 完 --
`;

const draw = (text: string) =>
  renderToStaticMarkup(createElement(ReactMarkdown, null, text)).replaceAll("\n", "");

test("drawn part by part, a reply looks like the whole", () => {
  const parts = markdownParts(REPLY, 1);
  expect(parts.join("")).toBe(REPLY);
  expect(parts.map(draw).join("")).toBe(draw(REPLY));
  expect(parts).toHaveLength(12);
});

test("finished parts stay as they are, however the text goes on", () => {
  const whole = markdownParts(REPLY, 1);
  for (let length = 1; length < REPLY.length; length += 1) {
    const finished = markdownParts(REPLY.slice(0, length), 1).slice(0, -1);
    expect(finished).toEqual(whole.slice(0, finished.length));
  }
});

test("a part has a fair length", () => {
  expect(markdownParts("一段雨夜。\n\n".repeat(1000)).length).toBeLessThan(20);
});
