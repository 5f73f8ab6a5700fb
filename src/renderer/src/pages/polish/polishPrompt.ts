/** What a polish can lay weight on. */
export const POLISH_OPTIONS = [
  {
    id: "spoken",
    label: "更口语",
    guide:
      "把书面化表达改成自然口语：句子更短、语气更像人说话；保留人物的说话习惯，不要人人一个腔调。",
  },
  {
    id: "literary",
    label: "更文学",
    guide:
      "提升文学质感：讲究意象、节奏与留白；克制修饰，不堆砌辞藻，不写「仿佛在诉说着」这类套话。",
  },
  {
    id: "tight",
    label: "更紧凑",
    guide: "删掉冗余铺垫与重复信息，压缩解释性段落；保留必要的情节信息与转折，不牺牲关键动作。",
  },
  {
    id: "visual",
    label: "增强画面感",
    guide:
      "补足可视化细节：动作、环境、光线、感官与身体反应，让读者能「看见」这一场戏；不要另加情节。",
  },
  {
    id: "deai",
    label: "修 AI 味",
    guide:
      "消除 AI 生成痕迹：去掉空泛的排比、过度解释、万能形容词与「仿佛/似乎/不禁」等高频套话，让人味出来。",
  },
  {
    id: "dedupe",
    label: "降重复",
    guide: "合并同义复述与重复描写，避免同一比喻或同一动作反复出现；句内用词重复也要替换。",
  },
] as const;

export type PolishOptionId = (typeof POLISH_OPTIONS)[number]["id"];

export const DEFAULT_POLISH_OPTIONS: readonly PolishOptionId[] = ["tight", "deai"];

const PLAIN_POLISH = "- 通用润色：只修正病句、错别字与重复用词，保持原有语感与节奏，不做风格改写。";

/** The emphases go in as the table has them, the text as it was typed. */
export function composePolishPrompt(text: string, ids: readonly PolishOptionId[]): string {
  const emphases = POLISH_OPTIONS.filter(({ id }) => ids.includes(id)).map(
    ({ label, guide }) => `- ${label}：${guide}`,
  );
  return [
    "你是中文小说的资深润色编辑，只做「保守润色」，不是重写。",
    "",
    "【硬性要求】",
    "1. 保留原意、情节走向、人物关系与全部设定；不新增或删改任何剧情信息；",
    "2. 不改变叙述人称、视角与时间线，不替作者调整段落结构；",
    "3. 保持原文的段落划分（必要时可微调断句与标点）；",
    "4. 只输出润色后的正文：不要解释、不要标题、不要 Markdown 代码块，不要「以下是润色稿」之类的引导语；",
    "5. 无法在不改变原意的前提下优化的句子，保留原句。",
    "",
    "【润色侧重】",
    ...(emphases.length > 0 ? emphases : [PLAIN_POLISH]),
    "",
    "【原文开始】",
    text,
    "【原文结束】",
    "",
    "请直接输出润色后的正文。",
  ].join("\n");
}
