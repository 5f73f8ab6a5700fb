export interface IdeaInput {
  /** The theme, or the whole idea in one sentence. */
  topic: string;
  genre: string;
  protagonist: string;
  conflict: string;
  /** How the story should feel. */
  vibe: string;
}

/** A condition that was left open. */
const FREE = "（未填写，可自由发挥）";

/** `ideaPlans.ts` reads back the headings and field names that this asks for. */
export function composeIdeaPrompt({
  topic,
  genre,
  protagonist,
  conflict,
  vibe,
}: IdeaInput): string {
  return [
    "你是砚羽的小说策划，擅长给中文长篇小说设计「能写下去、有卖点」的故事方向。",
    "请根据下面的创作条件，给出 4 个彼此差异明显的故事方案。若条件之间互相冲突，以【核心冲突】为最高优先级。",
    "",
    `【主题】${topic.trim() || FREE}`,
    `【题材】${genre.trim() || FREE}`,
    `【主角】${protagonist.trim() || FREE}`,
    `【核心冲突】${conflict.trim() || FREE}`,
    `【想要的感觉】${vibe.trim() || FREE}`,
    "",
    "输出要求（必须严格遵守）：",
    "1. 只输出中文方案，不要开场白、不要总结、不要额外解释；",
    "2. 每个方案以「### 方案 N · 标题」单独起行（N 从 1 开始，标题即故事名，不加书名号）；",
    "3. 每个方案下必须且只包含以下四行字段，字段名与中文冒号保持原样：",
    "   一句话梗概：……",
    "   核心爽点：……",
    "   开场钩子：……",
    "   推荐体裁：……",
    "4. 四个方案要在主角处境、爽点类型或叙事结构上真正拉开差异，不要只换皮；",
    "5. 每个字段控制在一句话、60 字以内，写具体，不要抽象口号。",
    "",
    "现在开始输出。",
  ].join("\n");
}
