/*
 * Makes sample plans, storyboards and a script for product videos out of labelled lines in a
 * prompt. told reads the values, pointsIn turns the selling points into exactly three, and the
 * builders set these into fixed scenes and wording. The same prompt gives the same text each time.
 */
import { told } from "./promptParts.ts";

const THIS_PRODUCT = "这款产品";

/** Three of them: the creator's own first. */
function pointsIn(prompt: string, label: string): string[] {
  // Splits on the full-width semicolon and drops the numbering: "1. 轻便；2. 静音" becomes 轻便 and 静音.
  // An empty value splits into one empty string, which the filter below removes.
  const own = told(prompt, label)
    .split("；")
    .map((point) => point.replace(/^\d+[.、]\s*/, "").trim());
  // Three stock points stand behind the creator's own, so the cut at three always finds enough.
  // Two own points take one stock point, and none take all three.
  return [...own.filter(Boolean), "上手就会用", "细节看得见", "放在哪里都合适"].slice(0, 3);
}

const DIRECTIONS: readonly { title: string; idea: string; hook: string; frame: string }[] = [
  {
    title: "早晨三分钟",
    idea: "一个手忙脚乱的早晨，讲清楚它省下了什么",
    hook: "闹钟响到第三遍，镜头贴着地板冲进厨房；台词：「又要迟到了？」",
    frame: "清晨厨房，暖色逆光，一只手正伸向台面中央，近景",
  },
  {
    title: "换个人用",
    idea: "同一天里它换了四个主人，每个人都用出了自己的样子",
    hook: "一只手把它推出画面，接住它的是另一个人；台词：「借我用一下。」",
    frame: "长桌俯拍，四双手围在一起，自然光，中景",
  },
  {
    title: "少了它的一天",
    idea: "先拍它缺席的一天，傍晚再让它回到原来的位置",
    hook: "桌上留着一圈印子，东西不见了；台词：「它去哪儿了？」",
    frame: "傍晚的书桌，台灯刚亮，桌面留着一圈印子，特写",
  },
  {
    title: "慢放一次",
    idea: "把两秒的动作放慢，看清每一处用心",
    hook: "水珠停在半空，随后落下；台词：「看仔细了。」",
    frame: "深色背景，侧光勾出边缘，水珠悬停，微距",
  },
];

export function promoPlans(prompt: string): string {
  const product = told(prompt, "产品名：") || THIS_PRODUCT;
  // Keeps what stands before the bracket: "9:16（竖屏）" gives 9:16.
  const [ratio] = told(prompt, "- 画幅：").split("（");
  const scenes = ["抛出问题", "日常里的麻烦", ...pointsIn(prompt, "核心卖点：")];
  // Drops the bracketed remark first, then splits the time spans. Spans and scenes are paired by
  // position, and the two fixed scenes plus three points cover five spans.
  const times = told(prompt, "- 分镜段落：").replace(/（.*/, "").split(" / ");
  const segments = times.map((time, place) => `${time} ${scenes[place]}`).join("；");
  return DIRECTIONS.map(
    ({ title, idea, hook, frame }, place) => `## 方案${"一二三四"[place]}：${title}
- 一句话创意：${idea}。
- 开场钩子：${hook}
- 分镜段落：${segments}
- 配乐建议：拨弦铺底，转折处留半秒静音；声音校验：人声高于配乐，无爆音
- 样帧提示词：${product}，${frame}，画幅 ${ratio}，写实电影质感`,
  ).join("\n");
}

const SIZES = ["全景", "近景", "特写"];

export function promoStoryboard(prompt: string): string {
  const product = told(prompt, "产品名：") || THIS_PRODUCT;
  // Counts on 30 seconds when the prompt names no total length.
  const total = Number(/总时长 (\d+) 秒/.exec(prompt)?.[1] ?? 30);
  const scenes: [visual: string, copy: string][] = [
    ["人物停下手里的事，望向镜头外", "等一下"],
    ["桌面凌乱，人物来回翻找", "每天都这样？"],
    ...pointsIn(prompt, "核心卖点：").map((point): [string, string] => [
      `${product}出场，人物用它完成一个动作：${point}`,
      point.slice(0, 14),
    ]),
  ];
  // Longer films get longer shots: 30 seconds make 10 shots of 3, and 60 seconds make 15 shots of
  // 4.
  const seconds = total > 30 ? 4 : 3;
  const count = total / seconds;
  return Array.from({ length: count }, (_, place) => {
    // Stretches the five scenes evenly over the shots. With 10 shots, places 0 and 1 give scene 0,
    // places 2 and 3 give scene 1, and so on.
    const [visual, copy] = scenes[Math.floor((place * scenes.length) / count)] ?? [];
    return `### 镜头 ${place + 1} ｜ ${place * seconds}-${(place + 1) * seconds}s
- 画面：${SIZES[place % SIZES.length]}，${visual}，镜头缓慢推近，窗边自然光
- 文案：${copy}
- 转场：${place % 2 === 0 ? "硬切" : "匹配剪辑"}
- 音效：拨弦铺底，动作声放大；声音校验：人声清楚`;
  }).join("\n");
}

export function sellingScript(prompt: string): string {
  const product = told(prompt, "商品名：") || THIS_PRODUCT;
  const price = told(prompt, "价格：");
  // Safe to take apart without defaults, as pointsIn never returns fewer than three. The first
  // goes into the opening claim, the other two into the later one.
  const [first, second, third] = pointsIn(prompt, "卖点：");
  return `【钩子】先别划走，看我怎么用它
【卖点】
1. ${first}
2. ${second}
3. ${third}
【口播】
0-3s：先别划走，看我怎么用它。
3-10s：这是${product}，我留下它，是因为${first}。
10-20s：用了一周，还发现两点：${second}，${third}。
20-30s：${price ? `现在是${price}，` : ""}想看细节，点下方链接。
【字幕】
- 先别划走
- 用了一周再来说
- 细节点下方
【CTA】点击下方，看看适不适合你
【合规提醒】价格与优惠以商品页为准；使用感受请换成真实体验`;
}

export function sellingStoryboard(prompt: string): string {
  // Name and price share a line in this prompt, so "台灯；价格：99元" has to be cut to 台灯.
  const [named = ""] = told(prompt, "商品名：").split("；价格：");
  const product = named.startsWith("（") ? THIS_PRODUCT : named;
  const points = pointsIn(prompt, "卖点：");
  // The point shots run 6-11, 11-16 and 16-21 seconds and so meet the fixed shot at 21. Another
  // number of points would leave a gap or an overlap.
  const shots: [time: string, visual: string, said: string, subtitle: string][] = [
    ["0-3s", "近景，手挡住镜头再移开，窗边自然光", "先别划走，看我怎么用它。", "先别划走"],
    ["3-6s", `特写，${product}放上桌面，转半圈`, `这是${product}。`, "就是它"],
    ...points.map((point, place): [string, string, string, string] => [
      `${6 + place * 5}-${11 + place * 5}s`,
      "中景，人物边用边说，镜头跟着手走",
      `${point}。`,
      point.slice(0, 14),
    ]),
    ["21-25s", "全景，人物把它放回日常的位置", "用了一周，留下了。", "用了一周"],
    ["25-30s", "特写，商品正面，手指向下方", "想看细节，点下方链接。", "细节点下方"],
  ];
  // Each row is the shot number, the four cells and the fixed remark, which makes the six columns
  // of the header.
  return [
    "| 镜号 | 时长 | 画面 | 口播 | 字幕 | 商品锁定说明 |",
    "|---|---|---|---|---|---|",
    ...shots.map(
      (cells, place) =>
        `| ${[place + 1, ...cells, "外观、颜色与 Logo 位置保持一致"].join(" | ")} |`,
    ),
  ].join("\n");
}
