/*
 * Produces sample episode outlines, character cards, rewritten dialogue and a script diagnosis.
 * Stock material gives the body, while names, quotes and the premise are picked from the prompt by
 * its labels and marks. Character cards also look into the projects in db for names they know.
 * Both the rewritten dialogue and the corrected script come from polished, so they stay close to
 * the creator's own text.
 */
import { linesOf } from "../../../../shared/text.ts";
import { db } from "../frame/db.ts";
import { polished } from "./polished.ts";
import { between, quotable, told } from "./promptParts.ts";

/**
 * Summary and hook carry no closing stop, because outline adds one; the beats are printed as they
 * stand.
 */
const EPISODES: readonly [title: string, summary: string, beats: string, hook: string][] = [
  [
    "不速之客",
    "主角当众受挫，却在离场时认出了仇人的信物",
    "① 受辱 ② 认出信物 ③ 当场反问",
    "信物的主人抬起了头",
  ],
  [
    "旧账",
    "主角翻出旧账本，发现少了关键的一页",
    "① 寻账 ② 受阻 ③ 发现缺页",
    "缺的那一页夹在对手的书里",
  ],
  [
    "第一局",
    "主角设局试探，对手主动咬钩",
    "① 布局 ② 险些败露 ③ 反将一军",
    "围观的人里有人悄悄录了像",
  ],
  [
    "盟友",
    "录像的人找上门来，开出一个苛刻的条件",
    "① 试探 ② 谈崩 ③ 重新结盟",
    "盟友的手机里存着主角的照片",
  ],
  ["裂缝", "对手阵营起了内讧，主角趁机放出假消息", "① 放饵 ② 等待 ③ 内讧公开", "假消息竟然成了真"],
  [
    "代价",
    "计划推进得太快，身边的人替主角付了代价",
    "① 得手 ② 噩耗 ③ 自责后重整",
    "病房里留着一张字条",
  ],
  [
    "字条",
    "字条上的地址通向一间空屋，屋里有人等了三年",
    "① 追查 ② 对峙 ③ 得知半个真相",
    "那个人叫出了主角的小名",
  ],
  [
    "换位",
    "主角以对手的身份赴宴，听见了不该听的话",
    "① 潜入 ② 被认出 ③ 将错就错",
    "主人举杯，请真正的客人入席",
  ],
  [
    "断后",
    "退路被封死，主角把证据交给了最不该信的人",
    "① 围堵 ② 托付 ③ 独自留下",
    "证据在天亮前被人打开",
  ],
  [
    "公开",
    "证据当众放出，舆论却倒向了对手",
    "① 放出证据 ② 被反咬 ③ 找到破绽",
    "破绽出在自己人身上",
  ],
  ["清算", "主角先清理内部，再与对手正面交锋", "① 揭穿内应 ② 交锋 ③ 对手认输", "认输的人笑了"],
  [
    "余波",
    "旧案了结，主角收到一封没有署名的感谢信",
    "① 收尾 ② 告别 ③ 新的疑点",
    "信封上的邮戳是明天",
  ],
];

export function outline(prompt: string): string {
  // parseInt reads "24集" as 24. An open or unreadable value gives NaN, and a zero counts as
  // missing too, so all 12 stock episodes are used.
  const count = Number.parseInt(told(prompt, "集数："), 10) || EPISODES.length;
  const premise = quotable(told(prompt, "【故事设定】"));
  return Array.from({ length: count }, (_, place) => {
    // Starts over when more episodes are asked for than there are: episode 13 takes the story of
    // episode 1 under its own number.
    const [title, summary, beats, hook] = EPISODES[place % EPISODES.length] ?? [];
    // Only the first episode mentions the premise, and only if there is one.
    const opening = place === 0 && premise ? `故事从「${premise}」讲起。` : "";
    return `## 第 ${place + 1} 集 · ${title}\n梗概：${opening}${summary}。\n节拍：${beats}\n钩子：${hook}。`;
  }).join("\n\n");
}

/**
 * Taken by position: the first name becomes the lead, the second the opponent, the third the
 * supporting part.
 */
const CARDS = [
  `定位：主角
身份：被推到台前的普通人，手里握着一件旧物
欲望：查清旧事（Want）；被人真正相信一次（Need）
秘密：当年的事，自己也在场
弧光：处处忍让 → 失去退路 → 当众说出真相，也失去了平静的日子
外貌：衣着整洁，袖口磨得发白
语言指纹：短句，先停一下再回答`,
  `定位：反派
身份：旧事的得利者，如今人人敬重
欲望：守住名声（Want）；得到原谅（Need）
秘密：一直在暗中照顾受害者的家人
弧光：从容 → 露出破绽 → 为保全一个人认了输
外貌：笑的时候眼睛不动
语言指纹：爱用反问，从不说「我错了」`,
  `定位：配角
身份：夹在两边的知情人
欲望：置身事外（Want）；做一次选择（Need）
秘密：留着一份谁也没见过的证据
弧光：躲闪 → 被逼表态 → 交出证据，离开了这里
外貌：总背着同一只旧包
语言指纹：句尾带「吧」，说一半留一半`,
];

/** "老周：" or "老周（低声）：" at the beginning of a line. */
const SPEAKER = /^([\p{Script=Han}·]{2,4})(?:（[^）]*）)?[：:]/u;
/**
 * Words that stand before a colon in scripts just as names do. The pattern covers the whole word,
 * so a longer name that merely contains one is kept.
 */
const NO_SPEAKER = /^(?:场景|时间|地点|人物|旁白|字幕|画面|音效|镜头|标题|备注)$/;

/**
 * Looks for names in two ways: speakers at the start of lines in the material, and characters of
 * stored projects that the wider story text mentions.
 */
export function characterCards(prompt: string): string {
  const material = between(prompt, "【素材（章节文本 / 手填设定）】", "【生成要求】");
  const speakers = linesOf(material)
    .map((line) => SPEAKER.exec(line.trim())?.[1] ?? "")
    .filter((name) => name && !NO_SPEAKER.test(name));
  const story = between(prompt, "【项目信息】", "【生成要求】");
  const known = db.projects.flatMap(({ characters }) => characters.map(({ name }) => name));
  // The set drops repeats and keeps the order of arrival, so speakers come before known
  // characters, and the first speaker gets the lead's card.
  const found = new Set([...speakers, ...known.filter((name) => story.includes(name))]);
  const names = found.size > 0 ? [...found] : ["主角", "对手"];
  // The prompt can lower the number of cards but not raise it above the three in stock: a limit of
  // 2 gives two, a limit of 5 still three.
  const most = Number(/最多输出 (\d+) 个/.exec(prompt)?.[1] ?? CARDS.length);
  return names
    .slice(0, Math.min(most, CARDS.length))
    .map((name, place) => {
      // Chosen from all the names, including those that get no card. A lone name has no others and
      // is marked 【待确认】.
      const others = names.filter((other) => other !== name).slice(0, 2);
      const relations = others.map((other) => `与${other}互相试探`).join("，") || "【待确认】";
      return `### 角色：${name}\n别名：—\n${CARDS[place]}\n关系网：${relations}`;
    })
    .join("\n\n");
}

export const rewrittenDialogue = (prompt: string) =>
  polished(between(prompt, "【原文】", "现在输出改写后的文本。"));

export function diagnosis(prompt: string): string {
  const script = between(prompt, "【待诊断文本】", "现在开始诊断。");
  // Blank lines go first, so the first and last quotes hold real text.
  const lines = linesOf(script).filter((line) => line.trim());
  // The strict comparison keeps the earlier of two equally long lines; with no lines the result is
  // an empty string.
  const longest = lines.reduce((found, line) => (line.length > found.length ? line : found), "");
  const quotes = [lines[0] ?? "", lines.at(-1) ?? "", longest];
  const [first, last, long] = quotes.map((line) => quotable(line.trim()));
  // Scores and advice are fixed; only the three quotes and the corrected script depend on the
  // input.
  return `## 诊断结论
总分：76
一句话判断：冲突立得住，开场慢了半拍，结尾的悬念还可以再近一步
维度评分：
- 结构：80｜因果清楚，中段可以并掉一场
- 节奏：72｜开场的信息来得偏晚
- 人物动机：78｜想要什么很清楚，怕失去什么还没写
- 对白：75｜个别句子把意思说满了
- 钩子：70｜结尾落在了情绪上，没有落在问题上
- 合规：92｜没有发现风险
问题清单：
- P1｜节奏｜开场先交代后冲突｜证据：${first}｜建议：把第一个反常的动作提到这一句之前，交代留到它之后
- P1｜钩子｜结尾没有留下问题｜证据：${last}｜建议：删掉收尾的感叹，停在一个没有答复的动作上
- P2｜对白｜个别句子偏长｜证据：${long}｜建议：拆成两句，后一句交给对手来接
【修正稿】
${polished(script)}
【修正稿结束】`;
}
