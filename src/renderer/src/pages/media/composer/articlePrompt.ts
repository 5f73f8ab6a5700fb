import { lengthFor } from "../../../../../shared/platformLength.ts";
import type { HotTopic } from "../../../../../shared/types/hotnews.ts";
import type { PublishPlatform } from "../../../../../shared/types/publish.ts";
import { platformName } from "../drafts/platforms.ts";

export const ARTICLE_TONES = ["专业解读", "口语直给", "观点犀利", "故事化"] as const;

export type ArticleTone = (typeof ARTICLE_TONES)[number];

/** Shown with the choice of the platform, and told to the model. */
export const platformStyle: Record<PublishPlatform, string> = {
  xiaohongshu:
    "小红书笔记：第一人称、口语化短句，2~4 行一段，可用少量 emoji 做段落标记；标题 20 字以内，最好带具体数字或反差；结尾引导收藏、评论并留一个互动问题。",
  toutiao:
    "头条号：信息密度高、观点鲜明，开篇直接给结论；小标题清晰，穿插事实与案例；结尾抛出一个有讨论空间的问题引导评论。",
  wechatMp:
    "公众号：深度长文口吻，层层递进，先讲现象再拆原因；用小标题分节，引用公开信息并标注来源；结尾给读者一个可以马上执行的行动建议。",
  douyin:
    "抖音视频口播稿：3 秒钩子开场，短句、口语、有节奏；每个分点都能直接念出来，关键句可加「（字幕）」提示；结尾引导关注、评论或私信。",
};

/** How the model marks what it isn't sure of. */
export const UNVERIFIED = "待核实";

const requirements = (length: string) => [
  `1. 正文 ${length} 字，按中文字符计算，标题、话题标签和字数统计都不算在内。`,
  "2. 结构完整：开头是钩子，前两行就给出悬念、冲突或好处；中间 3~5 个分点，每个分点有小标题，并带来新信息或具体案例；结尾按平台习惯引导行动（评论、收藏、关注或转发）。",
  `3. 事实与合规：热点事实必须可核实，不编造数据、引语或来源，拿不准的信息标注「（${UNVERIFIED}）」；不用绝对化用语，不作医疗承诺，不承诺收益。`,
  "4. 去 AI 味：不用「在这个信息爆炸的时代」「总的来说」「首先/其次/最后」这类模板句；长短句交替，写具体的动作和细节；少用破折号、排比和空洞的形容词。",
  "5. 只输出「标题：…」和正文，不要输出解释、字数统计、Markdown 代码块或额外备注。",
];

export interface ArticleRequest {
  topic: Pick<HotTopic, "title" | "source" | "hot" | "tags">;
  platform: PublishPlatform;
  angle?: string;
  tone?: string;
}

export function buildArticlePrompt({ topic, platform, angle = "", tone }: ArticleRequest): string {
  const heat = topic.hot ? ` · 热度 ${topic.hot}` : "";
  const ownAngle = angle.trim() || "自选一个最有信息增量的切口。";
  return [
    `你是资深自媒体主编，请把下面这条热点写成可直接发布的${platformName(platform)}稿件。`,
    "",
    "【热点素材】",
    `标题：${topic.title}`,
    `来源：${topic.source}${heat}`,
    `平台标签：${topic.tags?.join("、") || "未标注"}`,
    `本次角度：${ownAngle}`,
    ...(tone ? [`表达风格：${tone}`] : []),
    "",
    "【平台风格】",
    platformStyle[platform],
    "",
    "【硬性要求】",
    ...requirements(lengthFor([platform]).join("~")),
  ].join("\n");
}
