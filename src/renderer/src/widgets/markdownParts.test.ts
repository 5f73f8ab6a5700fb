import { createElement } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import ReactMarkdown from "react-markdown";
import remarkBreaks from "remark-breaks";
import { expect, test } from "vitest";
import { goingOn } from "./goingOn.ts";
import { type MarkdownPart, markdownParts } from "./markdownParts.ts";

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
1. 林间
动作：他推开门
   - 旁注
1. 船夫
   1. 其一
   2. 其二

10. 守灯人
- 雨
- 潮
- - -
* 夜
* 灯
# 第二场
- 塔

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

/** All lists loose: whether one is can only be told at its end, and looks the same. */
const loosen = () => (tree: { children: object[] }) => {
  const loose = (node: { type?: string; children?: object[]; spread?: boolean }) => {
    if (node.type === "list") node.spread = true;
    node.children?.forEach(loose);
  };
  loose(tree);
};

const draw = ({ text, goesOn }: MarkdownPart) =>
  renderToStaticMarkup(
    createElement(
      ReactMarkdown,
      { remarkPlugins: [remarkBreaks, loosen], rehypePlugins: goingOn(goesOn) },
      text,
    ),
  ).replaceAll("\n", "");

/** The parts of a list or a paragraph put together. */
const joined = (html: string) =>
  html
    .replace(/<\/(ul|ol)><\1[^>]* class="goesOn"[^>]*>|<\/(ul|ol)><\2 class="goesOn"[^>]*>/g, "")
    .replace(/<\/p><p class="goesOn">/g, "<br/>");

const textsOf = (parts: MarkdownPart[]) => parts.map(({ text }) => text);

test("drawn part by part, a reply looks like the whole", () => {
  const parts = markdownParts(REPLY, { partLength: 1 });
  expect(textsOf(parts).join("")).toBe(REPLY);
  expect(joined(parts.map(draw).join(""))).toBe(draw({ text: REPLY }));
  expect(parts).toHaveLength(22);
});

test("finished parts stay as they are, however the text goes on", () => {
  const whole = markdownParts(REPLY, { partLength: 1 });
  for (let length = 1; length < REPLY.length; length += 1) {
    const finished = markdownParts(REPLY.slice(0, length), { partLength: 1 }).slice(0, -1);
    expect(finished).toEqual(whole.slice(0, finished.length));
  }
});

test("a part has a fair length", () => {
  expect(markdownParts("一段雨夜。\n\n".repeat(1000)).length).toBeLessThan(20);
});

test.each(["- 雨夜\n", "1. 雨夜\n", "“雨夜。”\n", "# 雨夜\n", "[雨夜] 。\n"])(
  "no part is long when “%s” goes on and on",
  (line) => {
    const parts = markdownParts(line.repeat(400), { keepLines: true });
    expect(Math.max(...textsOf(parts).map(({ length }) => length))).toBeLessThan(1100);
    expect(joined(parts.map(draw).join(""))).toBe(draw({ text: line.repeat(400) }));
  },
);
