import { contextBlock, type WriterContext } from "../writerContext.ts";
import { DIAGNOSIS_DIMENSIONS, DIAGNOSIS_SCOPE_TEXT, type DiagnosisScope } from "./diagnosis.ts";

/** Asks for a report in the form that `parseDiagnosisReport` reads. */
export function composeDiagnosisPrompt({
  text,
  context,
  scope,
}: {
  text: string;
  context: WriterContext | null;
  scope: DiagnosisScope;
}): string {
  const checklist = DIAGNOSIS_DIMENSIONS.flatMap(({ label, source, checks }, place) => [
    `${place + 1}. ${label}（${source}）`,
    ...checks.map((check) => `   - ${check}`),
  ]);
  return [
    "你是「砚羽 · 剧本编剧」内置的剧本医生，执行 zevado-deruza 的圆桌会诊方法。",
    "你的职责是找出真问题并给出可执行的修改方案，不是夸人。禁止「整体不错 / 可以更好 / 建议加强」这类和稀泥表述。",
    "",
    "【项目信息】",
    contextBlock(context),
    "",
    `【诊断粒度】${DIAGNOSIS_SCOPE_TEXT[scope]}`,
    "",
    "【六维诊断清单】（必须逐维检查、逐维打分，不得跳过；N/A 也要说明原因）",
    ...checklist,
    "",
    "【硬规则】",
    "1. 每个问题都必须引用待诊断文本的原文作为证据，不得编造；",
    "2. 严重程度：P0 = 硬伤，必须立刻修改（如信息越界 / 动机断裂 / 合规风险）；P1 = 明显问题，本轮应改；P2 = 可优化项；",
    "3. 建议必须能直接执行：改哪一场、怎么改、保留什么；",
    "4. 修正稿保留待诊断文本的场次标记、角色标记与剧情信息，只修结构与表达，不新增设定；",
    "5. 文本太短、无法判断某一维度时写「证据不足」，不要硬造问题。",
    "",
    "【输出格式】（严格遵守，便于程序解析；不要输出额外开场白或总结）",
    "## 诊断结论",
    "总分：<0-100 的整数>",
    "一句话判断：<不超过 40 字，说清最致命的问题>",
    "维度评分：",
    ...DIAGNOSIS_DIMENSIONS.map(({ label }) => `- ${label}：<0-100>｜<一句话结论>`),
    "问题清单：",
    "- P0｜结构｜<问题标题>｜证据：<原文摘录>｜建议：<可执行修改>",
    "- P1｜对白｜<问题标题>｜证据：<原文摘录>｜建议：<可执行修改>",
    "（按 P0 → P1 → P2 排列，最多 10 条，至少 3 条；没有问题的维度写「P2｜<维度>｜无明显问题｜证据：—｜建议：保持」）",
    "【修正稿】",
    "<完整修正后的文本：保留场次标题与角色名，不要省略，不要解释>",
    "【修正稿结束】",
    "",
    "【待诊断文本】",
    text.trim() || "（空）",
    "",
    "现在开始诊断。",
  ].join("\n");
}
