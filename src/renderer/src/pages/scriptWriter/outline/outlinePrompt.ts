export interface FreeOutlineInput {
  premise: string;
  genre: string;
  episodes: number;
  minutesPerEpisode: number;
  audience: string;
}

/** What stands for a number that isn't given. */
export const DEFAULT_OUTLINE_EPISODES = 12;
export const DEFAULT_MINUTES = 2;

const within = (low: number, value: number, high: number) => Math.min(high, Math.max(low, value));

/** Asks for an outline in the form that `parseOutlineEpisodes` reads. */
export function composeFreeOutlinePrompt(conditions: FreeOutlineInput): string {
  const { premise, genre, audience } = conditions;
  const episodes = within(1, Math.round(conditions.episodes || DEFAULT_OUTLINE_EPISODES), 100);
  const minutes = within(0.5, conditions.minutesPerEpisode || DEFAULT_MINUTES, 30);
  return [
    "你是「砚羽 · 剧本编剧」的分集策划，按 zevado-deruza 的框架 / 规律库方法，把故事设定展开成可直接写作的分集大纲。",
    "",
    "【故事设定】",
    premise.trim() || "（未填写，请按题材惯例自行补全，并在关键设定后标注【待确认】）",
    "",
    "【创作条件】",
    `题材：${genre.trim() || "（未指定，按设定判断）"}`,
    `集数：${episodes} 集`,
    `单集时长：约 ${minutes} 分钟`,
    `平台 / 受众：${audience.trim() || "（未指定，按短剧 / 漫剧主流受众）"}`,
    "",
    "【写作要求】",
    "1. 前 3 集必须完成「立人物 + 立冲突 + 第一次爽点 / 反转」，不要慢热；",
    "2. 每集都要有自己的戏剧目标、阻碍与结果，不写只用来过渡的集；",
    "3. 每集结尾停在信息差或新的压力上（集尾钩子），钩子类型轮换，不要连续两集用同一种；",
    "4. 每集大纲写清本集目标、核心冲突、情绪曲线（压 / 扬 / 爆）与集尾钩子；",
    "5. 不写台词，不写分镜；信息不足处按题材惯例补全，并在该处标注【待确认】。",
    "",
    "【输出格式】（严格遵守，便于程序解析）",
    "## 第 1 集 · <标题>",
    "梗概：<本集 80-150 字>",
    "节拍：<压迫 / 转折 / 爆点 / 钩子，用 ① ② ③ 分点>",
    "钩子：<集尾钩子一句话>",
    "",
    "## 第 2 集 · <标题>",
    "……（依次输出全部集数）",
    "",
    "现在开始输出。",
  ].join("\n");
}
