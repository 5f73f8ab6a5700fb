/*
 * Writes four story ideas around the theme, hero and genre found in a prompt, and tightens a
 * marked passage for the editor's sample.
 */
import { polished } from "./polished.ts";
import { between, quotable, told } from "./promptParts.ts";

export function ideaPlans(prompt: string): string {
  // Falls back to the core conflict when the theme is absent or left open.
  const theme = quotable(told(prompt, "【主题】") || told(prompt, "【核心冲突】"));
  const hero = quotable(told(prompt, "【主角】")) || "主角";
  // Plan 3 strips a closing 爽文 before adding its own, so 都市爽文 is not doubled.
  const genre = told(prompt, "【题材】") || "悬疑";
  return `### 方案 1 · 只剩七天
一句话梗概：${hero}只有七天来了结「${theme}」，每过一天就要交出一样舍不得的东西。
核心爽点：倒计时归零的前一刻，先前交出的每一样都成了筹码。
开场钩子：清晨的门上多了一张告示，写着他的名字和一个日期。
推荐体裁：${genre}短剧

### 方案 2 · 知情的人
一句话梗概：「${theme}」的真相只有一个人知道，而那个人每天都和${hero}同桌吃饭。
核心爽点：读者先一步看穿谎言，等着看主角怎样不动声色地拆掉它。
开场钩子：饭桌上有人说漏了一句话，全桌的筷子都停了。
推荐体裁：${genre}长篇小说

### 方案 3 · 反着来
一句话梗概：人人都劝${hero}远离「${theme}」，他偏偏把它接了过来，还立下一张军令状。
核心爽点：每一次嘲笑都在三章之内变成对方的难堪。
开场钩子：他当着所有人的面撕掉了退路。
推荐体裁：${genre.replace(/爽文$/, "")}爽文

### 方案 4 · 两份日记
一句话梗概：两个人各自记下「${theme}」，对照着读，才发现${hero}一直站错了边。
核心爽点：同一件事讲第二遍时，好人与坏人换了位置。
开场钩子：两份日记的同一天，写着完全相反的天气。
推荐体裁：${genre}双线小说`;
}

export const polishedText = (prompt: string) =>
  polished(between(prompt, "【原文开始】", "【原文结束】"));
