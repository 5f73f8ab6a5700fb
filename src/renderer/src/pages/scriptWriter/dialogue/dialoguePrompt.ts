import { contextBlock, type WriterContext } from "../writerContext.ts";

/** In which a passage can be rewritten; any number of them at once. */
export const DIALOGUE_OPTIONS = [
  {
    id: "subtext",
    label: "潜台词",
    dims: "维度 2 潜台词层级",
    guide:
      "把「角色想什么就说什么」改成言外有意：表层说事，里层说情绪 / 关系 / 需求；关键信息变成潜台词，让对手接得住。",
  },
  {
    id: "spoken",
    label: "口语化",
    dims: "维度 1 角色辨识度 / 维度 4 类型语感",
    guide:
      "去掉书面腔与翻译腔：短句、断句、语气词、省略主语；按角色身份与年龄区分用词，不要人人一个腔调。",
  },
  {
    id: "density",
    label: "信息密度",
    dims: "维度 5 信息效率",
    guide:
      "删掉双方都已知的解释、自报家门与重复信息；每句台词必须带来新信息、新动作或新压力，不做寒暄。",
  },
  {
    id: "rhythm",
    label: "节奏",
    dims: "维度 6 节奏与音乐性",
    guide:
      "控制句长与气口：长句拆短，关键句单独成句；紧张处一句一顿，留白处敢于不接话；避免演员憋气。",
  },
] as const;

export type DialogueOptionId = (typeof DIALOGUE_OPTIONS)[number]["id"];

export function composeDialoguePrompt({
  text,
  options,
  context,
  speakerHint,
}: {
  text: string;
  options: readonly DialogueOptionId[];
  context: WriterContext | null;
  /** Who speaks, or the scene; may be blank. */
  speakerHint: string;
}): string {
  return [
    "你是「砚羽 · 剧本编剧」的台词专家，执行 zevado-deruza 的台词诊断与改写规范。",
    "你只改表达，不改剧情：不新增人物、不改变事件结果、不替作者推进情节。",
    "【项目信息】",
    contextBlock(context),
    ...(speakerHint.trim() ? [`【说话人提示】${speakerHint.trim()}`] : []),
    "【本次打磨方向】",
    ...DIALOGUE_OPTIONS.filter(({ id }) => options.includes(id)).map(
      ({ label, dims, guide }) => `- ${label}（${dims}）：${guide}`,
    ),
    "【改写硬规则】",
    "1. 只输出改写后的文本，保留场号、角色名、括号内的动作 / 语气提示；",
    "2. 不新增原文没有的剧情信息，不删除承担转折的关键句；",
    "3. 单句尽量不超过 20 字，一句一个气口；紧张段落允许短到 2-4 字；",
    "4. 不同角色的用词与句长要有区别，不要都是一个腔调；",
    "5. 删掉双方都已知的解释性台词（如「你也知道」「我早就说过」）；",
    "6. 不要解释为什么这样改，不要编号，不要 Markdown 代码块，不要「以下是改写」之类的引导语。",
    "【原文】",
    text.trim() || "（空）",
    "现在输出改写后的文本。",
  ].join("\n");
}
